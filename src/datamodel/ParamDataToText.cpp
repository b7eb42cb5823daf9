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

}

CParamDataToText::CParamDataToText(const char* valueFormat, bool valueSuffix, const char* content)
    : CParamValueToText(valueFormat, valueSuffix, content) {}

CParamDataToText::CParamDataToText(const CParamValueToText& settings) : CParamValueToText(settings) {}

void CParamDataToText::SetParamInfo(const IConstParamInfo& info) {
    m_info.Copy(info);
    NotifyChange();
}

bool CParamDataToText::TextToValue(const char* text, double& value) const {
    if (!text)
        return false;
    // The description's converter knows nothing of the prefixes that this one writes.
    if (std::strstr(GetContent(), "{value}") && ReadPrefix(text) != 1.0)
        return CParamValueToText::TextToValue(text, value);

    // With the unit behind it a label is none any more, and "2x " would be read as the number 2.
    const IParamValueToText& converter = m_info.GetValueToText();
    return converter.TextToValue(WithoutUnit(text, m_info.GetUnit()).c_str(), value) || converter.TextToValue(text, value) ||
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
