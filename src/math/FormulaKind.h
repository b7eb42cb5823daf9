#pragma once

#include "math/Constant.h"
#include "math/FunctionsCombination.h"
#include "math/FunctionsComposition.h"

/// The classes that formulas of each kind are made of: a number, two values joined, and a function applied to a value.
template <class T>
struct TFormulaKind;

template <>
struct TFormulaKind<Nexel::Math::IConstant> {
    using Number = Nexel::Math::CConstant;
    using Combination = Nexel::Math::CConstantsCombination;

    static Nexel::Math::IConstant* Apply(Nexel::Math::IFunction* function, Nexel::Math::IConstant* value) {
        return new Nexel::Math::CConstantComposition(function, value, true);
    }
};

template <>
struct TFormulaKind<Nexel::Math::IFunction> {
    using Number = Nexel::Math::CConstantFunction;
    using Combination = Nexel::Math::CFunctionsCombination;

    static Nexel::Math::IFunction* Apply(Nexel::Math::IFunction* function, Nexel::Math::IFunction* value) {
        auto* composition = new Nexel::Math::CFunctionsComposition(2, true);
        composition->SetFunction(0, value);
        composition->SetFunction(1, function);
        return composition;
    }
};

template <>
struct TFormulaKind<Nexel::Math::IBinaryFunction> {
    using Number = Nexel::Math::CConstantBinaryFunction;
    using Combination = Nexel::Math::CBinaryFunctionsCombination;

    static Nexel::Math::IBinaryFunction* Apply(Nexel::Math::IFunction* function, Nexel::Math::IBinaryFunction* value) {
        return new Nexel::Math::CBinaryFunctionComposition(function, value, true);
    }
};
