#pragma once

#include "math/FunctionClass.h"
#include "math/FunctionHolder.h"
#include "math/FunctionsAggregate.h"

namespace Nexel::Math {

/// Functions one after the other: x goes through slot 0 first. Empty slots pass their value on.
class CFunctionsComposition : public TNFunctionsAggregate<IFunction> {
public:
    static constexpr const char* kTypeName = "CFunctionsComposition";
    static constexpr const char* kTypeId = "{C6B18AB7-10C4-46c3-975E-91255060ECA9}";

    explicit CFunctionsComposition(int count = 0, bool owned = false) : TNFunctionsAggregate(count, owned) {}

    double GetValue(double x) const override;
    const char* GetTypeId() const override { return kTypeId; }
    CFunctionsComposition* Clone() const override { return new CFunctionsComposition(*this); }
};

/// function(inner(x, y)).
class CBinaryFunctionComposition : public TFunctionClass<CBinaryFunctionComposition, IBinaryFunction> {
public:
    static constexpr const char* kTypeName = "CBinaryFunctionComposition";
    static constexpr const char* kTypeId = "{D9BEEC6F-C530-46c7-A19C-FF009E5E2C26}";

    /// The flag is for both; one that is none becomes the default function.
    explicit CBinaryFunctionComposition(const IFunction* function = nullptr, const IBinaryFunction* inner = nullptr,
                                        bool owned = false)
        : m_function(function, owned), m_binaryFunction(inner, owned) {}

    double GetValue(double x, double y) const override { return m_function->GetValue(m_binaryFunction->GetValue(x, y)); }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    TFunctionHolder<IFunction> m_function;
    TFunctionHolder<IBinaryFunction> m_binaryFunction;
};

/// function(constant).
class CConstantComposition : public TFunctionClass<CConstantComposition, IConstant> {
public:
    static constexpr const char* kTypeName = "CConstantComposition";
    static constexpr const char* kTypeId = "{83F37E7C-0ABF-4083-9F35-DD6310CC0951}";

    /// As `CBinaryFunctionComposition`.
    explicit CConstantComposition(const IFunction* function = nullptr, const IConstant* constant = nullptr, bool owned = false)
        : m_function(function, owned), m_constFunction(constant, owned) {}

    double GetValue() const override { return m_function->GetValue(m_constFunction->GetValue()); }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    /// False when a value is missing, in an incremental stream too.
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    TFunctionHolder<IFunction> m_function;
    TFunctionHolder<IConstant> m_constFunction;
};

}
