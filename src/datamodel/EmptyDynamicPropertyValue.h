#pragma once

#include "core/IDynamicPropertyValue.h"

namespace Nexel::DataModel::Objects {

/// Stands for "no value" wherever a custom property has to have one. All empty values are equal.
class CEmptyDynamicPropertyValue : public virtual IDynamicPropertyValue {
public:
    static constexpr const char* kTypeName = "CEmptyDynamicPropertyValue";
    static constexpr const char* kTypeId = "{161949FE-1A10-44e5-80F6-0B946CA65F5B}";

    const void* GetObject(const char* name) const override;
    void* GetObject(const char* name) override;
    IDynamicPropertyValue* Clone() const override;
    bool IsEqual(const IDynamicPropertyValue& other) const override;
    const char* GetTypeId() const override;
    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;
};

}
