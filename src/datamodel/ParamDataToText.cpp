#include "datamodel/ParamDataToText.h"

#include "datamodel/ValueTexts.h"

#include <cstring>
#include <string>

namespace Nexel::DataModel::Objects {

namespace {

std::string WithoutUnit(std::string text, const char* unit) {
    const std::string end = std::string(" ") + (unit ? unit : "");
    if (text.ends_with(end))
        text.resize(text.size() - end.size());
    return text;
}

/// Reads only what the converter itself would write, in whatever case.
bool ReadExactly(const IParamValueToText& converter, const std::string& text, double& value) {
    double read = 0.0;
    if (!converter.TextToValue(text.c_str(), read))
        return false;
    Core::CCharString typed(text.c_str());
    Core::CCharString written = GetValueText(converter, read);
    typed.ToUpper();
    written.ToUpper();
    if (typed != written)
        return false;
    value = read;
    return true;
}

}

CParamDataToText::CParamDataToText(const char* valueFormat, bool valueSuffix, const char* content)
    : CParamValueToText(valueFormat, valueSuffix, content) {}

CParamDataToText::CParamDataToText(const CParamValueToText& settings) : CParamValueToText(settings) {}

void CParamDataToText::SetParamInfo(const IConstParamInfo& info) {
    m_info.Copy(info);
    NotifyChange();
}

std::string CParamDataToText::WithoutContent(const std::string& text) const {
    constexpr const char* kMark = "\x01";
    CParamDataToText marked(static_cast<const CParamValueToText&>(*this));
    marked.SetParamInfo(m_info);
    marked.m_info.SetValueToText(new CParamValueToText("", false, kMark), true);
    const std::string content = GetValueText(marked, 0.0).GetString();
    const std::size_t before = content.find(kMark);
    if (before == content.npos || text.size() + 1 < content.size() || !text.starts_with(content.substr(0, before)) ||
        !text.ends_with(content.substr(before + 1)))
        return text;
    return text.substr(before, text.size() + 1 - content.size());
}

bool CParamDataToText::TextToValue(const char* text, double& value) const {
    if (!text)
        return false;
    // A label that isn't recognised as one would be read as the number that it begins with: "6 dB", or "2x " with the blank before no
    // unit.
    const IParamValueToText& converter = m_info.GetValueToText();
    const std::string withoutUnit = WithoutUnit(text, m_info.GetUnit());
    for (const std::string& label : {WithoutContent(text), std::string(text), withoutUnit})
        if (ReadExactly(converter, label, value))
            return true;

    // The description's converter knows nothing of the prefixes that this one writes.
    if (std::strstr(GetContent(), "{value}") && ReadPrefix(text) != 1.0)
        return CParamValueToText::TextToValue(text, value);
    return converter.TextToValue(withoutUnit.c_str(), value) || converter.TextToValue(text, value) ||
           Objects::TextToValue(text, value, m_info.GetValueType());
}

IParamValueToText* CParamDataToText::Clone() const {
    return new CParamDataToText(static_cast<const CParamValueToText&>(*this));
}

bool CParamDataToText::AppendKey(const Core::CCharString& key, double value, Core::CCharString& text) const {
    if (key == "{text_value}")
        text.Append(GetValueText(m_info.GetValueToText(), value));
    else if (key == "{unit}")
        text.Append(m_info.GetUnit());
    else if (key == "{min}")
        AppendNumber(m_info.GetMin(), text);
    else if (key == "{max}")
        AppendNumber(m_info.GetMax(), text);
    else if (key == "{default}")
        AppendNumber(m_info.GetDefaultValue(), text);
    else if (key == "{comment}")
        text.Append(m_info.GetComment());
    else if (key == "{name}")
        text.Append(m_info.GetName());
    else
        return CParamValueToText::AppendKey(key, value, text);
    return true;
}

}
