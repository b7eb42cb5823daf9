#include "datamodel/CustomPropertyInfo.h"

#include "datamodel/EmptyDynamicPropertyValue.h"

namespace Nexel::DataModel::Objects {

namespace {

IDynamicPropertyValue* Clone(const IDynamicPropertyValue* value) {
    return value ? value->Clone() : nullptr;
}

}

CCustomPropertyInfo::CCustomPropertyInfo(const IDynamicPropertyValue* defaultValue)
    : CObjectInfo(nullptr, nullptr), m_prototype(new CEmptyDynamicPropertyValue()), m_defaultValue(Clone(defaultValue)) {}

CCustomPropertyInfo::CCustomPropertyInfo(const CCustomPropertyInfo& other)
    : CCustomPropertyInfo(static_cast<const IConstCustomPropertyInfo&>(other)) {}

CCustomPropertyInfo::CCustomPropertyInfo(const IConstCustomPropertyInfo& other)
    : CObjectInfo(other.GetName(), other.GetComment()),
      m_prototype(other.GetValuePrototype().Clone()),
      m_defaultValue(Clone(other.GetDefaultValue())),
      m_metadata(other.GetMetadata()) {}

CCustomPropertyInfo& CCustomPropertyInfo::operator=(const CCustomPropertyInfo& other) {
    Copy(other);
    return *this;
}

const IDynamicPropertyValue& CCustomPropertyInfo::GetValuePrototype() const {
    return *m_prototype;
}
const IDynamicPropertyValue* CCustomPropertyInfo::GetDefaultValue() const {
    return m_defaultValue.get();
}

void CCustomPropertyInfo::Copy(const CCustomPropertyInfo& other) {
    CopyObjectInfo(other);
    m_prototype.reset(other.m_prototype->Clone());
    m_defaultValue.reset(Clone(other.m_defaultValue.get()));
    m_metadata = other.m_metadata;
    NotifyChange();
}

}
