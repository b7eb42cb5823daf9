#pragma once

#include <memory>

#include "core/CharString.h"
#include "math/FormulaParser.h"
#include "math/IFunction.h"

/// Builds a function object from the syntax tree of a formula; T is the kind of the result. The object is made of
/// clones, so that it belongs to the caller as a whole. A formula builds completely or not at all.
///
/// The three builders below differ in what a name can be. Builders live on the stack, for one compilation.
template <class T>
class TLocalFormulaBuilder {
public:
    std::unique_ptr<T> Build(const CFormulaNode& node);

protected:
    ~TLocalFormulaBuilder() = default;

    /// A name that stands for a value: here only "pi".
    virtual std::unique_ptr<T> BuildParameter(const CFormulaNode& node);
    /// Applies the function to the node's only child.
    virtual std::unique_ptr<T> BuildUnaryOperation(const CFormulaNode& node, std::unique_ptr<Nexel::Math::IFunction> function);
    virtual std::unique_ptr<T> BuildUnaryCall(const CFormulaNode& node);
    virtual std::unique_ptr<T> BuildBinaryCall(const CFormulaNode& node);
    /// No function takes three arguments.
    virtual std::unique_ptr<T> BuildTernaryCall(const CFormulaNode& node);

    /// Joins the values of the node's two children.
    std::unique_ptr<T> BuildBinaryOperation(const CFormulaNode& node, std::unique_ptr<Nexel::Math::IBinaryFunction> function);

    /// The name that a `PARAM` node refers to, empty for any other shape.
    static std::string_view GetParameterName(const CFormulaNode& node);
    /// Whether the library has a function of the call's name for its number of arguments.
    static bool IsLibraryCall(const CFormulaNode& node);
};

class CConstantFormulaBuilder : public TLocalFormulaBuilder<Nexel::Math::IConstant> {};

class CFunctionFormulaBuilder : public TLocalFormulaBuilder<Nexel::Math::IFunction> {
public:
    explicit CFunctionFormulaBuilder(const char* variable = "x") : m_variable(variable) {}

protected:
    std::unique_ptr<Nexel::Math::IFunction> BuildParameter(const CFormulaNode& node) override;

private:
    Nexel::Core::CCharString m_variable;
};

class CBinaryFunctionFormulaBuilder : public TLocalFormulaBuilder<Nexel::Math::IBinaryFunction> {
public:
    explicit CBinaryFunctionFormulaBuilder(const char* first = "x", const char* second = "y") : m_first(first), m_second(second) {}

protected:
    std::unique_ptr<Nexel::Math::IBinaryFunction> BuildParameter(const CFormulaNode& node) override;

private:
    Nexel::Core::CCharString m_first;
    Nexel::Core::CCharString m_second;
};
