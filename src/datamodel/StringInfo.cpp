#include "datamodel/StringInfo.h"

namespace Nexel::DataModel::Objects {

CStringInfo::CStringInfo() : CObjectInfo(nullptr, nullptr) {}

CStringInfo& CStringInfo::operator=(const CStringInfo& other) {
    Copy(static_cast<const IConstStringInfo&>(other));
    return *this;
}

const char* CStringInfo::GetDefaultValue() const {
    return m_defaultValue.GetString();
}

void CStringInfo::SetDefaultValue(const char* text) {
    m_defaultValue = text;
    NotifyChange();
}

void CStringInfo::Copy(const IConstStringInfo& other) {
    CopyObjectInfo(other);
    m_defaultValue = other.GetDefaultValue();
    NotifyChange();
}

}
