#include "math/FormulaBuilder.h"

#include <string>

#include "core/StringFunctions.h"
#include "math/FormulaKind.h"
#include "math/Function.h"

using namespace Nexel::Math;

namespace {

template <UnaryFunction F>
std::unique_ptr<IFunction> Make() {
    return std::unique_ptr<IFunction>(TFunction<F>::GetInstance().Clone());
}

template <BinaryFunction F>
std::unique_ptr<IBinaryFunction> Make() {
    return std::unique_ptr<IBinaryFunction>(TBinaryFunction<F>::GetInstance().Clone());
}

template <class I>
struct SNamedFunction {
    std::string_view name;
    std::unique_ptr<I> (*make)();
};

// clang-format off
constexpr SNamedFunction<IFunction> kUnaryCalls[] = {
    {"exp", &Make<&FunctionsLibrary::Exp>},     {"log", &Make<&FunctionsLibrary::Log>},
    {"cosh", &Make<&FunctionsLibrary::Cosh>},   {"sinh", &Make<&FunctionsLibrary::Sinh>},
    {"tanh", &Make<&FunctionsLibrary::Tanh>},   {"sqrt", &Make<&FunctionsLibrary::SquareRoot>},
    {"cos", &Make<&FunctionsLibrary::Cos>},     {"sin", &Make<&FunctionsLibrary::Sin>},
    {"tan", &Make<&FunctionsLibrary::Tan>},     {"floor", &Make<&FunctionsLibrary::Floor>},
    {"ceil", &Make<&FunctionsLibrary::Ceil>},   {"round", &Make<&FunctionsLibrary::Round>},
    {"abs", &Make<&FunctionsLibrary::Abs>},
};
// clang-format on

constexpr SNamedFunction<IBinaryFunction> kBinaryCalls[] = {
    {"min", &Make<&FunctionsLibrary::Min>},
    {"max", &Make<&FunctionsLibrary::Max>},
};

template <class I, std::size_t count>
const SNamedFunction<I>* Find(const SNamedFunction<I> (&functions)[count], std::string_view name) {
    for (const SNamedFunction<I>& function : functions) {
        if (function.name == name)
            return &function;
    }
    return nullptr;
}

std::unique_ptr<IBinaryFunction> MakeOperator(EFormulaToken type) {
    switch (type) {
    case EFormulaToken::OR: return Make<&FunctionsLibrary::Or>();
    case EFormulaToken::AND: return Make<&FunctionsLibrary::And>();
    case EFormulaToken::EQUALS: return Make<&FunctionsLibrary::Equality>();
    case EFormulaToken::NOTEQUALS: return Make<&FunctionsLibrary::NotEqual>();
    case EFormulaToken::LTH: return Make<&FunctionsLibrary::LowerThan>();
    case EFormulaToken::LTEQ: return Make<&FunctionsLibrary::LowerThanEqual>();
    case EFormulaToken::GT: return Make<&FunctionsLibrary::GreaterThan>();
    case EFormulaToken::GTEQ: return Make<&FunctionsLibrary::GreaterThanEqual>();
    case EFormulaToken::PLUS: return Make<&FunctionsLibrary::Sum>();
    case EFormulaToken::MINUS: return Make<&FunctionsLibrary::Difference>();
    case EFormulaToken::MULT: return Make<&FunctionsLibrary::Product>();
    case EFormulaToken::DIV: return Make<&FunctionsLibrary::Division>();
    case EFormulaToken::MOD: return Make<&FunctionsLibrary::Modulo>();
    case EFormulaToken::POW: return Make<&FunctionsLibrary::Power>();
    default: return nullptr;
    }
}

template <class T>
std::unique_ptr<T> MakeNumber(double value) {
    return std::make_unique<typename TFormulaKind<T>::Number>(value);
}

bool IsName(const Nexel::Core::CCharString& variable, std::string_view name) {
    return !name.empty() && name == variable.GetString();
}

}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::Build(const CFormulaNode& node) {
    switch (node.GetType()) {
    case EFormulaToken::PARAM: return BuildParameter(node);
    case EFormulaToken::NEGATE: return BuildUnaryOperation(node, Make<&FunctionsLibrary::Negate>());
    case EFormulaToken::NOT: return BuildUnaryOperation(node, Make<&FunctionsLibrary::Not>());

    case EFormulaToken::INTEGER:
    case EFormulaToken::FLOAT: {
        double value = 0.0;
        const bool isNumber = Nexel::Core::StrToDoubleClassic(std::string(node.GetText()).c_str(), &value) > 0;
        return isNumber ? MakeNumber<T>(value) : nullptr;
    }
    case EFormulaToken::BOOLEAN: return MakeNumber<T>(node.GetText() == "true" ? 1.0 : 0.0);

    case EFormulaToken::IDENT:
        switch (node.GetChildCount()) {
        case 1: return BuildUnaryCall(node);
        case 2: return BuildBinaryCall(node);
        case 3: return BuildTernaryCall(node);
        default: return nullptr;
        }

    default: return BuildBinaryOperation(node, MakeOperator(node.GetType()));
    }
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::BuildParameter(const CFormulaNode& node) {
    return GetParameterName(node) == "pi" ? MakeNumber<T>(3.141592653589793) : nullptr;
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::BuildUnaryOperation(const CFormulaNode& node, std::unique_ptr<IFunction> function) {
    if (!function || node.GetChildCount() != 1)
        return nullptr;
    std::unique_ptr<T> value = Build(node.GetChild(0));
    return value ? std::unique_ptr<T>(TFormulaKind<T>::Apply(function.release(), value.release())) : nullptr;
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::BuildBinaryOperation(const CFormulaNode& node, std::unique_ptr<IBinaryFunction> function) {
    if (!function || node.GetChildCount() != 2)
        return nullptr;
    std::unique_ptr<T> first = Build(node.GetChild(0));
    std::unique_ptr<T> second = Build(node.GetChild(1));
    if (!first || !second)
        return nullptr;
    using Combination = typename TFormulaKind<T>::Combination;
    return std::make_unique<Combination>(first.release(), second.release(), function.release(), true);
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::BuildUnaryCall(const CFormulaNode& node) {
    const auto* function = Find(kUnaryCalls, node.GetText());
    return function ? BuildUnaryOperation(node, function->make()) : nullptr;
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::BuildBinaryCall(const CFormulaNode& node) {
    const auto* function = Find(kBinaryCalls, node.GetText());
    return function ? BuildBinaryOperation(node, function->make()) : nullptr;
}

template <class T>
std::unique_ptr<T> TLocalFormulaBuilder<T>::BuildTernaryCall(const CFormulaNode&) {
    return nullptr;
}

template <class T>
std::string_view TLocalFormulaBuilder<T>::GetParameterName(const CFormulaNode& node) {
    const bool isName = node.GetChildCount() == 1 && node.GetChild(0).GetType() == EFormulaToken::IDENT;
    return isName ? node.GetChild(0).GetText() : std::string_view();
}

template <class T>
bool TLocalFormulaBuilder<T>::IsLibraryCall(const CFormulaNode& node) {
    const int arguments = node.GetChildCount();
    return (arguments == 1 && Find(kUnaryCalls, node.GetText())) || (arguments == 2 && Find(kBinaryCalls, node.GetText()));
}

template class TLocalFormulaBuilder<IConstant>;
template class TLocalFormulaBuilder<IFunction>;
template class TLocalFormulaBuilder<IBinaryFunction>;

std::unique_ptr<IFunction> CFunctionFormulaBuilder::BuildParameter(const CFormulaNode& node) {
    if (auto known = TLocalFormulaBuilder::BuildParameter(node))
        return known;
    return IsName(m_variable, GetParameterName(node)) ? Make<&FunctionsLibrary::Identity>() : nullptr;
}

std::unique_ptr<IBinaryFunction> CBinaryFunctionFormulaBuilder::BuildParameter(const CFormulaNode& node) {
    if (auto known = TLocalFormulaBuilder::BuildParameter(node))
        return known;
    const std::string_view name = GetParameterName(node);
    if (IsName(m_first, name))
        return Make<&FunctionsLibrary::X>();
    return IsName(m_second, name) ? Make<&FunctionsLibrary::Y>() : nullptr;
}
