#include "math/ParametrizedFunction.h"

#include <string>

#include "core/StdIterators.h"

using namespace Nexel::Math;

namespace {

/// What stands for a name, none when the formula doesn't use it.
template <class Placeholders>
const typename Placeholders::mapped_type& Find(const Placeholders& placeholders, const char* name) {
    static const typename Placeholders::mapped_type none;
    const auto found = name ? placeholders.find(name) : placeholders.end();
    return found != placeholders.end() ? found->second : none;
}

/// One copy of the function serves all placeholders; the first one owns it.
template <class Proxy, class I>
bool Bind(const std::vector<Proxy*>& proxies, const I& function) {
    if (proxies.empty())
        return false;
    const I* copy = function.Clone();
    for (Proxy* proxy : proxies)
        proxy->SetFunction(copy, proxy == proxies.front());
    return true;
}

template <class Placeholders>
Nexel::Containers::IConstValueIterator<const char*>* MakeNamesIterator(const Placeholders& placeholders) {
    using Nexel::Containers::CFirstAdapt;
    return new Nexel::Containers::TStdConstValueIterator<const char*, Placeholders, CFirstAdapt>(placeholders);
}

}

template <class T>
bool TParametrizedFunction<T>::SetConstantParameter(const char* name, double value) {
    const auto& numbers = Find(m_constants, name);
    for (Number* number : numbers)
        number->SetValue(value);
    return !numbers.empty();
}

template <class T>
bool TParametrizedFunction<T>::SetFunctionParameter(const char* name, const IFunction& function) {
    return Bind(Find(m_functions, name), function);
}

template <class T>
bool TParametrizedFunction<T>::SetBinaryFunctionParameter(const char* name, const IBinaryFunction& function) {
    return Bind(Find(m_binaryFunctions, name), function);
}

template <class T>
Nexel::Containers::IConstValueIterator<const char*>* TParametrizedFunction<T>::CreateConstantParameterNamesIterator() const {
    return MakeNamesIterator(m_constants);
}

template <class T>
Nexel::Containers::IConstValueIterator<const char*>* TParametrizedFunction<T>::CreateFunctionParameterNamesIterator() const {
    return MakeNamesIterator(m_functions);
}

template <class T>
Nexel::Containers::IConstValueIterator<const char*>* TParametrizedFunction<T>::CreateBinaryFunctionParameterNamesIterator() const {
    return MakeNamesIterator(m_binaryFunctions);
}

template <class T>
template <class Placeholder>
void TParametrizedFunction<T>::Add(Placeholders<Placeholder>& placeholders, std::string_view name, Placeholder& placeholder) {
    placeholders[std::string(name).c_str()].push_back(&placeholder);
}

template class TParametrizedFunction<IConstant>;
template class TParametrizedFunction<IFunction>;
template class TParametrizedFunction<IBinaryFunction>;

template <class T>
template <class Placeholder>
std::unique_ptr<Placeholder> TParametrizedFunctionFormulaBuilder<T>::MakePlaceholder(std::string_view name) {
    auto placeholder = std::make_unique<Placeholder>();
    m_target.AddPlaceholder(name, *placeholder);
    return placeholder;
}

template <class T>
std::unique_ptr<T> TParametrizedFunctionFormulaBuilder<T>::BuildParameter(const CFormulaNode& node) {
    if (auto known = TFormulaBuilderOf<T>::BuildParameter(node))
        return known;
    const std::string_view name = this->GetParameterName(node);
    return name.empty() ? nullptr : MakePlaceholder<typename TFormulaKind<T>::Number>(name);
}

// A library call is settled by its name alone. To try it and fall back to a parameter when its argument fails would build
// that argument twice on every level, which never ends for a deep formula.

template <class T>
std::unique_ptr<T> TParametrizedFunctionFormulaBuilder<T>::BuildUnaryCall(const CFormulaNode& node) {
    if (this->IsLibraryCall(node))
        return TFormulaBuilderOf<T>::BuildUnaryCall(node);
    return this->BuildUnaryOperation(node, MakePlaceholder<CFunctionProxy>(node.GetText()));
}

template <class T>
std::unique_ptr<T> TParametrizedFunctionFormulaBuilder<T>::BuildBinaryCall(const CFormulaNode& node) {
    if (this->IsLibraryCall(node))
        return TFormulaBuilderOf<T>::BuildBinaryCall(node);
    return this->BuildBinaryOperation(node, MakePlaceholder<CBinaryFunctionProxy>(node.GetText()));
}

template class TParametrizedFunctionFormulaBuilder<IConstant>;
template class TParametrizedFunctionFormulaBuilder<IFunction>;
template class TParametrizedFunctionFormulaBuilder<IBinaryFunction>;
