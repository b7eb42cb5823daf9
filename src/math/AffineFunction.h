#pragma once

#include "math/FunctionClass.h"

namespace Nexel::Math {

/// The straight line y = a * x + b. Its owner sets the coefficients directly.
class CAffineFunction : public TFunctionClass<CAffineFunction, IFunction> {
public:
    static constexpr const char* kTypeName = "CAffineFunction";
    static constexpr const char* kTypeId = "{971F2261-2DC1-4dcb-9D31-CA9FBF3448FC}";

    CAffineFunction() = default;
    CAffineFunction(double slope, double offset) : a(slope), b(offset) {}

    double GetValue(double x) const override { return a * x + b; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    bool operator==(const CAffineFunction& other) const { return a == other.a && b == other.b; }

    double a = 0.0;
    double b = 0.0;
};

}
