#pragma once

#include <memory>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <vector>

#include "core/StringHash.h"
#include "math/FormulaBuilder.h"
#include "math/FormulaKind.h"
#include "math/FunctionProxy.h"
#include "math/IParametrizedFunction.h"

/// A compiled formula with the objects inside it that stand for names. They belong to the formula's function, so that
/// the lists here are good as long as it is.
template <class T>
class TParametrizedFunction : public virtual Nexel::Math::TIParametrizedFunction<T> {
public:
    using Number = typename TFormulaKind<T>::Number;

    const T* GetFunction() const override { return m_function.get(); }

    bool SetConstantParameter(const char* name, double value) override;
    bool SetFunctionParameter(const char* name, const Nexel::Math::IFunction& function) override;
    bool SetBinaryFunctionParameter(const char* name, const Nexel::Math::IBinaryFunction& function) override;

    Nexel::Containers::IConstValueIterator<const char*>* CreateConstantParameterNamesIterator() const override;
    Nexel::Containers::IConstValueIterator<const char*>* CreateFunctionParameterNamesIterator() const override;
    Nexel::Containers::IConstValueIterator<const char*>* CreateBinaryFunctionParameterNamesIterator() const override;

    /// Takes the compiled function over. It contains the placeholders that were added.
    virtual void SetFunction(T* function) { m_function.reset(function); }

    void AddPlaceholder(std::string_view name, Number& number) { Add(m_constants, name, number); }
    void AddPlaceholder(std::string_view name, Nexel::Math::CFunctionProxy& proxy) { Add(m_functions, name, proxy); }
    void AddPlaceholder(std::string_view name, Nexel::Math::CBinaryFunctionProxy& proxy) { Add(m_binaryFunctions, name, proxy); }

private:
    template <class Placeholder>
    using Placeholders = std::unordered_map<Nexel::Core::CCharString, std::vector<Placeholder*>, Nexel::Core::CCharStringHash,
                                            Nexel::CoreUtilities::CCharEquals>;

    template <class Placeholder>
    static void Add(Placeholders<Placeholder>& placeholders, std::string_view name, Placeholder& placeholder);

    std::unique_ptr<T> m_function;
    Placeholders<Number> m_constants;
    Placeholders<Nexel::Math::CFunctionProxy> m_functions;
    Placeholders<Nexel::Math::CBinaryFunctionProxy> m_binaryFunctions;
};

/// The builder of each kind of result.
template <class T>
using TFormulaBuilderOf = std::conditional_t<
    std::is_same_v<T, Nexel::Math::IConstant>, CConstantFormulaBuilder,
    std::conditional_t<std::is_same_v<T, Nexel::Math::IFunction>, CFunctionFormulaBuilder, CBinaryFunctionFormulaBuilder>>;

/// Builds formulas in which every name that is neither a variable nor in the library is a parameter, and puts the
/// placeholders on record in the target.
template <class T>
class TParametrizedFunctionFormulaBuilder : public TFormulaBuilderOf<T> {
public:
    /// The target is not owned. The other arguments are the names of the variables.
    template <class... Names>
    explicit TParametrizedFunctionFormulaBuilder(TParametrizedFunction<T>& target, Names... names)
        : TFormulaBuilderOf<T>(names...), m_target(target) {}

protected:
    std::unique_ptr<T> BuildParameter(const CFormulaNode& node) override;
    std::unique_ptr<T> BuildUnaryCall(const CFormulaNode& node) override;
    std::unique_ptr<T> BuildBinaryCall(const CFormulaNode& node) override;

private:
    template <class Placeholder>
    std::unique_ptr<Placeholder> MakePlaceholder(std::string_view name);

    TParametrizedFunction<T>& m_target;
};

using CParametrizedFunctionFormulaBuilder = TParametrizedFunctionFormulaBuilder<Nexel::Math::IFunction>;
using CParametrizedBinaryFunctionFormulaBuilder = TParametrizedFunctionFormulaBuilder<Nexel::Math::IBinaryFunction>;
