#pragma once

#include "math/IFunction.h"
#include "math/IParametrizedFunction.h"

template <class T>
class TLocalFormulaBuilder;

// Turns formula texts into function objects. math/FormulaLexer.h and math/FormulaParser.h describe the language.
//
// A formula knows "pi", its variables, these functions and nothing else:
// abs ceil cos cosh exp floor log max min round sin sinh sqrt tan tanh
//
// Each function gives a new object, which the caller owns, or null for a formula that is wrong in any way. Callers tell
// their users themselves. Every call stands for itself, so that any thread may compile.

namespace Nexel::Math {

IConstant* CreateConstantFromFormula(const char* formula);
IFunction* CreateFunctionFromFormula(const char* formula, const char* variable);
IBinaryFunction* CreateBinaryFunctionFromFormula(const char* formula, const char* first, const char* second);

// The same with parameters: every other name, and every other call with one or two arguments, is bound afterwards.

TIParametrizedFunction<IConstant>* CreateParametrizedConstantFromFormula(const char* formula);
TIParametrizedFunction<IFunction>* CreateParametrizedFunctionFromFormula(const char* formula, const char* variable);
TIParametrizedFunction<IBinaryFunction>* CreateParametrizedBinaryFunctionFromFormula(const char* formula, const char* first,
                                                                                     const char* second);

/// Compiles with a builder of one's own.
template <class T>
T* CompileFormula(TLocalFormulaBuilder<T>& builder, const char* formula);

}
