#include "datamodel/ProductInfo.h"

namespace Nexel::DataModel::Objects {

CProductInfo::CProductInfo(const char* manufacturer, const char* name, const char* version, const char* copyright, const char* comment)
    : m_manufacturer(manufacturer), m_name(name), m_version(version), m_copyright(copyright), m_comment(comment) {}

CProductInfo::CProductInfo(const CProductInfo& source) : CProductInfo(static_cast<const IConstProductInfo&>(source)) {}

CProductInfo::CProductInfo(const IConstProductInfo& source) {
    Assign(source);
}

CProductInfo& CProductInfo::operator=(const CProductInfo& source) {
    Assign(source);
    return *this;
}

CProductInfo& CProductInfo::operator=(const IConstProductInfo& source) {
    Assign(source);
    return *this;
}

void CProductInfo::Assign(const IConstProductInfo& source) {
    SetComment(source.GetComment());
    SetCopyright(source.GetCopyright());
    SetName(source.GetName());
    SetShortName(source.GetShortName());
    SetVersion(source.GetVersion());
    SetManufacturer(source.GetManufacturer());
    m_changeEvent.Notify();
}

void CProductInfo::SetText(Core::CCharString& text, const char* value) {
    text = value;
    m_changeEvent.Notify();
}

void CProductInfo::SetDifferentText(Core::CCharString& text, const char* value) {
    if (!(text == value))
        SetText(text, value);
}

void CProductInfo::SetManufacturer(const char* manufacturer) {
    SetDifferentText(m_manufacturer, manufacturer);
}
void CProductInfo::SetShortName(const char* shortName) {
    SetDifferentText(m_shortName, shortName);
}
void CProductInfo::SetName(const char* name) {
    SetText(m_name, name);
}
void CProductInfo::SetVersion(const char* version) {
    SetText(m_version, version);
}
void CProductInfo::SetCopyright(const char* copyright) {
    SetText(m_copyright, copyright);
}
void CProductInfo::SetComment(const char* comment) {
    SetText(m_comment, comment);
}

const char* CProductInfo::GetName() const {
    return m_name.GetString();
}
const char* CProductInfo::GetComment() const {
    return m_comment.GetString();
}
Core::IEventProvider& CProductInfo::GetChangeEvent() const {
    return m_changeEvent;
}
const char* CProductInfo::GetManufacturer() const {
    return m_manufacturer.GetString();
}
const char* CProductInfo::GetShortName() const {
    return m_shortName.IsEmpty() ? m_name.GetString() : m_shortName.GetString();
}
const char* CProductInfo::GetVersion() const {
    return m_version.GetString();
}
const char* CProductInfo::GetCopyright() const {
    return m_copyright.GetString();
}

}
