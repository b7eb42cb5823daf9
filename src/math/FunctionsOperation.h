#pragma once

#include "math/Function.h"
#include "math/FunctionsAggregate.h"

namespace Nexel::Math {

/// The operations that fold a list of functions.
inline constexpr SLibraryEntry<BinaryFunction> kFunctionsOperations[] = {
    {&FunctionsLibrary::Sum, "CFunctionsSum", "{B8280134-87FF-44ae-809E-1B645160B214}"},
    {&FunctionsLibrary::Difference, "CFunctionsDiff", "{F95377FF-6828-4a2d-8CB9-2A63C47EA65D}"},
    {&FunctionsLibrary::Product, "CFunctionsProduct", "{3D5E106B-C306-476c-8817-24E755168A5C}"},
    {&FunctionsLibrary::Division, "CFunctionsRatio", "{41B8F3B2-540C-4c85-B874-FFA435C71129}"},
};

/// Joins the values of its slots from left to right: slot 0 minus every later slot, and so on. An empty slot 0 counts
/// as 0, later empty ones are passed over; without slots the value is 0.
template <BinaryFunction Op>
class TFunctionsOperation : public TNFunctionsAggregate<IFunction> {
public:
    static constexpr const char* kTypeName = FindLibraryEntry<kFunctionsOperations, Op>().typeName;
    static constexpr const char* kTypeId = FindLibraryEntry<kFunctionsOperations, Op>().typeId;

    explicit TFunctionsOperation(int count = 0, bool owned = false) : TNFunctionsAggregate(count, owned) {}

    double GetValue(double x) const override {
        const int count = GetCount();
        double value = count > 0 && GetFunction(0) ? GetFunction(0)->GetValue(x) : 0.0;
        for (int i = 1; i < count; ++i) {
            if (const IFunction* function = GetFunction(i))
                value = Op(value, function->GetValue(x));
        }
        return value;
    }

    const char* GetTypeId() const override { return kTypeId; }
    TFunctionsOperation* Clone() const override { return new TFunctionsOperation(*this); }
};

using CFunctionsSum = TFunctionsOperation<&FunctionsLibrary::Sum>;
using CFunctionsDiff = TFunctionsOperation<&FunctionsLibrary::Difference>;
using CFunctionsProduct = TFunctionsOperation<&FunctionsLibrary::Product>;
using CFunctionsRatio = TFunctionsOperation<&FunctionsLibrary::Division>;

}
