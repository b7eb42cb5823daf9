#include "datamodel/EmptyDynamicPropertyValue.h"

#include "core/ObjectFactory.h"
#include "core/StringFunctions.h"

namespace Nexel::DataModel::Objects {

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CEmptyDynamicPropertyValue, IDynamicPropertyValue>::Register();

}

const void* CEmptyDynamicPropertyValue::GetObject(const char* name) const {
    return Core::StrEquals(name, kTypeId) ? this : nullptr;
}

void* CEmptyDynamicPropertyValue::GetObject(const char* name) {
    return Core::StrEquals(name, kTypeId) ? this : nullptr;
}

IDynamicPropertyValue* CEmptyDynamicPropertyValue::Clone() const {
    return new CEmptyDynamicPropertyValue();
}

bool CEmptyDynamicPropertyValue::IsEqual(const IDynamicPropertyValue& other) const {
    return other.GetObject(kTypeId);
}

const char* CEmptyDynamicPropertyValue::GetTypeId() const {
    return kTypeId;
}

bool CEmptyDynamicPropertyValue::Serialize(Serialization::IWriteDataStream&) const {
    return true;
}

bool CEmptyDynamicPropertyValue::DeSerialize(Serialization::IReadDataStream&) {
    return true;
}

}
