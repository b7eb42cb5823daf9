#include "math/Formula.h"

#include "math/FormulaBuilder.h"
#include "math/ParametrizedFunction.h"

namespace Nexel::Math {

template <class T>
T* CompileFormula(TLocalFormulaBuilder<T>& builder, const char* formula) {
    if (!formula)
        return nullptr;
    try {
        FormulaLexer lexer(formula);
        FormulaParser parser(lexer);
        const CFormulaNode* tree = parser.Parse();
        return tree ? builder.Build(*tree).release() : nullptr;
    } catch (...) {
        // A formula from outside can be too large for the memory.
        return nullptr;
    }
}

template IConstant* CompileFormula(TLocalFormulaBuilder<IConstant>& builder, const char* formula);
template IFunction* CompileFormula(TLocalFormulaBuilder<IFunction>& builder, const char* formula);
template IBinaryFunction* CompileFormula(TLocalFormulaBuilder<IBinaryFunction>& builder, const char* formula);

IConstant* CreateConstantFromFormula(const char* formula) {
    CConstantFormulaBuilder builder;
    return CompileFormula(builder, formula);
}

IFunction* CreateFunctionFromFormula(const char* formula, const char* variable) {
    CFunctionFormulaBuilder builder(variable);
    return CompileFormula(builder, formula);
}

IBinaryFunction* CreateBinaryFunctionFromFormula(const char* formula, const char* first, const char* second) {
    CBinaryFunctionFormulaBuilder builder(first, second);
    return CompileFormula(builder, formula);
}

namespace {

template <class T, class... Names>
TIParametrizedFunction<T>* CreateParametrized(const char* formula, Names... names) {
    auto parametrized = std::make_unique<TParametrizedFunction<T>>();
    TParametrizedFunctionFormulaBuilder<T> builder(*parametrized, names...);
    T* function = CompileFormula(builder, formula);
    if (!function)
        return nullptr;
    parametrized->SetFunction(function);
    return parametrized.release();
}

}

TIParametrizedFunction<IConstant>* CreateParametrizedConstantFromFormula(const char* formula) {
    return CreateParametrized<IConstant>(formula);
}

TIParametrizedFunction<IFunction>* CreateParametrizedFunctionFromFormula(const char* formula, const char* variable) {
    return CreateParametrized<IFunction>(formula, variable);
}

TIParametrizedFunction<IBinaryFunction>* CreateParametrizedBinaryFunctionFromFormula(const char* formula, const char* first,
                                                                                     const char* second) {
    return CreateParametrized<IBinaryFunction>(formula, first, second);
}

}
