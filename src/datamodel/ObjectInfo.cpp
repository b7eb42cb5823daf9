#include "datamodel/ObjectInfo.h"

#include "core/StringFunctions.h"

namespace Nexel::DataModel {

CObjectInfo::CObjectInfo(const char* name, const char* comment) : m_name(name), m_comment(comment) {}

CObjectInfo::CObjectInfo(const CObjectInfo& other)
    : IConstObjectInfo(), IObjectInfo(), m_name(other.m_name), m_comment(other.m_comment) {}

const char* CObjectInfo::GetName() const {
    return m_name.GetString();
}
const char* CObjectInfo::GetComment() const {
    return m_comment.GetString();
}
Core::IEventProvider& CObjectInfo::GetChangeEvent() const {
    return m_changeEvent;
}

void CObjectInfo::SetName(const char* name) {
    m_name = name;
    NotifyChange();
}

void CObjectInfo::SetComment(const char* comment) {
    m_comment = comment;
    NotifyChange();
}

void CObjectInfo::Copy(const IConstObjectInfo& other) {
    CopyObjectInfo(other);
    NotifyChange();
}

CObjectInfo& CObjectInfo::operator=(const CObjectInfo& other) {
    Copy(other);
    return *this;
}

bool CObjectInfo::operator==(const IConstObjectInfo& other) const {
    return Core::StrEquals(GetName(), other.GetName()) && Core::StrEquals(GetComment(), other.GetComment());
}

void CObjectInfo::CopyObjectInfo(const IConstObjectInfo& other) {
    m_name = other.GetName();
    m_comment = other.GetComment();
}

void CObjectInfo::NotifyChange() const {
    m_changeEvent.Notify();
}

void JoinNames(Core::CCharString& joined, const char* first, const char* second) {
    // Either part may be the text that is replaced.
    Core::CCharString result(first);
    result.Append("-");
    result.Append(second);
    joined = std::move(result);
}

}
