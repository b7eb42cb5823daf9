#include "audio/FilterProductInfo.h"

namespace Nexel::Audio::DSP {

CFilterProductInfo::CFilterProductInfo(const char* manufacturer, const char* name, const char* version, const char* copyright,
                                       const char* comment, int productCode, const char* shortName)
    : m_manufacturer(manufacturer),
      m_name(name),
      m_shortName(shortName),
      m_version(version),
      m_copyright(copyright),
      m_comment(comment),
      m_productCode(productCode) {}

CFilterProductInfo::CFilterProductInfo(const IConstFilterProductInfo& source)
    : CFilterProductInfo(source.GetManufacturer(), source.GetName(), source.GetVersion(), source.GetCopyright(), source.GetComment(),
                         source.GetProductCode(), source.GetShortName()) {}

CFilterProductInfo::CFilterProductInfo(const CFilterProductInfo& source)
    : CFilterProductInfo(static_cast<const IConstFilterProductInfo&>(source)) {}

CFilterProductInfo& CFilterProductInfo::operator=(const CFilterProductInfo& source) {
    Assign(source);
    return *this;
}

void CFilterProductInfo::Assign(const IConstFilterProductInfo& source) {
    SetComment(source.GetComment());
    SetCopyright(source.GetCopyright());
    SetManufacturer(source.GetManufacturer());
    SetName(source.GetName());
    SetShortName(source.GetShortName());
    SetVersion(source.GetVersion());
    SetProductCode(source.GetProductCode());
    m_changeEvent.Notify();
}

void CFilterProductInfo::SetText(Core::CCharString& text, const char* value) {
    if (text == value)
        return;
    text = value;
    m_changeEvent.Notify();
}

void CFilterProductInfo::SetManufacturer(const char* manufacturer) {
    SetText(m_manufacturer, manufacturer);
}
void CFilterProductInfo::SetName(const char* name) {
    SetText(m_name, name);
}
void CFilterProductInfo::SetShortName(const char* shortName) {
    SetText(m_shortName, shortName);
}
void CFilterProductInfo::SetVersion(const char* version) {
    SetText(m_version, version);
}
void CFilterProductInfo::SetCopyright(const char* copyright) {
    SetText(m_copyright, copyright);
}
void CFilterProductInfo::SetComment(const char* comment) {
    SetText(m_comment, comment);
}

void CFilterProductInfo::SetProductCode(int productCode) {
    if (productCode == m_productCode)
        return;
    m_productCode = productCode;
    m_changeEvent.Notify();
}

const char* CFilterProductInfo::GetName() const {
    return m_name.GetString();
}
const char* CFilterProductInfo::GetComment() const {
    return m_comment.GetString();
}
Core::IEventProvider& CFilterProductInfo::GetChangeEvent() const {
    return m_changeEvent;
}
const char* CFilterProductInfo::GetManufacturer() const {
    return m_manufacturer.GetString();
}
const char* CFilterProductInfo::GetVersion() const {
    return m_version.GetString();
}
const char* CFilterProductInfo::GetCopyright() const {
    return m_copyright.GetString();
}
int CFilterProductInfo::GetProductCode() const {
    return m_productCode;
}

const char* CFilterProductInfo::GetShortName() const {
    return m_shortName.GetLength() > 0 ? m_shortName.GetString() : m_name.GetString();
}

}
