#include "math/ResponseCurves.h"

#include "math/Function.h"

namespace Nexel::Math {

const char* const CurveTypeNames[kCurveTypeCount] = {
    "Log3", "Log2", "Log1", "Log0", "Square Root", "Log", "Linear", "Exp", "Square", "Exp0", "Exp1", "Exp2", "Exp3",
};

const char* const CurveTypeLabels[kCurveTypeCount] = {
    "Fast 5", "Fast 4", "Fast 3", "Fast 2", "Fast 1", "Fast", "Linear", "Slow", "Slow 1", "Slow 2", "Slow 3", "Slow 4", "Slow 5",
};

namespace {

template <UnaryFunction F>
const IFunction& Get() {
    return TFunction<F>::GetInstance();
}

using Getter = const IFunction& (*)();

/// The curves up to the linear one. The slow half has the same pairs in swapped roles.
constexpr Getter kCurves[kLinearCurve + 1][2] = {
    {&Get<&FunctionsLibrary::NormLog3>, &Get<&FunctionsLibrary::NormExp3>},
    {&Get<&FunctionsLibrary::NormLog2>, &Get<&FunctionsLibrary::NormExp2>},
    {&Get<&FunctionsLibrary::NormLog1>, &Get<&FunctionsLibrary::NormExp1>},
    // Linear in spite of its name, and so is its counterpart: settings that chose them rely on it.
    {&Get<&FunctionsLibrary::Identity>, &Get<&FunctionsLibrary::Identity>},
    {&Get<&FunctionsLibrary::SquareRoot>, &Get<&FunctionsLibrary::Square>},
    {&Get<&FunctionsLibrary::NormLog>, &Get<&FunctionsLibrary::NormExp>},
    {&Get<&FunctionsLibrary::Identity>, &Get<&FunctionsLibrary::Identity>},
};

}

void GetCurveFunctions(int code, const IFunction*& function, const IFunction*& inverse) {
    if (code < 0 || code >= kCurveTypeCount)
        code = kLinearCurve;
    const bool isSlow = code > kLinearCurve;
    const Getter(&pair)[2] = kCurves[isSlow ? kCurveTypeCount - 1 - code : code];
    function = &pair[isSlow ? 1 : 0]();
    inverse = &pair[isSlow ? 0 : 1]();
}

}
