#pragma once

#include "math/FunctionClass.h"

namespace Nexel::Math {

/// One stored number, presented as interface I by the three classes below. Changing it notifies nobody.
template <class C, class I>
class TConstantValue : public TFunctionClass<C, I> {
public:
    explicit TConstantValue(double value) : m_value(value) {}

    void SetValue(double value) { m_value = value; }
    double GetConstantValue() const { return m_value; }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    double m_value;
};

class CConstant : public TConstantValue<CConstant, IConstant> {
public:
    static constexpr const char* kTypeName = "CConstant";
    static constexpr const char* kTypeId = "{8794ACBA-1CC8-4ab8-902F-3A2C352E66CE}";

    explicit CConstant(double value = 0.0) : TConstantValue(value) {}

    double GetValue() const override { return GetConstantValue(); }
};

/// The same number for every x, NaN included.
class CConstantFunction : public TConstantValue<CConstantFunction, IFunction> {
public:
    static constexpr const char* kTypeName = "CConstantFunction";
    static constexpr const char* kTypeId = "{72E2E475-5248-41cb-BBE2-9E1F1E4BAF30}";

    explicit CConstantFunction(double value = 0.0) : TConstantValue(value) {}

    double GetValue(double) const override { return GetConstantValue(); }

    bool operator==(const CConstantFunction& other) const { return GetConstantValue() == other.GetConstantValue(); }
};

/// The same number for every x and y.
class CConstantBinaryFunction : public TConstantValue<CConstantBinaryFunction, IBinaryFunction> {
public:
    static constexpr const char* kTypeName = "CConstantBinaryFunction";
    static constexpr const char* kTypeId = "{D21815E0-885C-4996-B493-90E08E953055}";

    explicit CConstantBinaryFunction(double value = 0.0) : TConstantValue(value) {}

    double GetValue(double, double) const override { return GetConstantValue(); }
};

}
