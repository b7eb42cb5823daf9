#include "datamodel/ParamDataToText.h"

#include "datamodel/ValueTexts.h"

namespace Nexel::DataModel::Objects {

CParamDataToText::CParamDataToText(const char* valueFormat, bool valueSuffix, const char* content)
    : CParamValueToText(valueFormat, valueSuffix, content) {}

CParamDataToText::CParamDataToText(const CParamValueToText& settings) : CParamValueToText(settings) {}

void CParamDataToText::SetParamInfo(const IConstParamInfo& info) {
    m_info.Copy(info);
    NotifyChange();
}

bool CParamDataToText::TextToValue(const char* text, double& value) const {
    return m_info.GetValueToText().TextToValue(text, value) ||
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
