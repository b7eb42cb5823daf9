#include "datamodel/ParamTextEnumValueBuilderString.h"

#include <algorithm>
#include <limits>

#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {

namespace {

int GetFirstValue(const IConstParamInfo& info) {
    constexpr std::numeric_limits<int> limits;
    const double min = RoundToSignificantDigits(info.GetMin(), 0);
    return static_cast<int>(std::clamp<double>(min, limits.min(), limits.max()));
}

}

CParamTextEnumValueBuilderString::CParamTextEnumValueBuilderString(IParamInfo& paramInfo, IParamValueToText* fallback)
    : m_enumToText("", 0),
      m_fallback(fallback),
      m_paramInfo(&paramInfo),
      m_infoListener(this, &CParamTextEnumValueBuilderString::OnParamInfoChanged) {
    if (m_fallback)
        m_paramInfo->SetValueToText(m_fallback.get(), false);
    m_paramInfo->GetChangeEvent().AddListener(m_infoListener);
}

CParamTextEnumValueBuilderString::~CParamTextEnumValueBuilderString() {
    CParamTextEnumValueBuilderString::Disconnect();
}

void CParamTextEnumValueBuilderString::StoreValue(const char* text) {
    CCaptureString::StoreValue(text);
    if (!m_paramInfo)
        return;

    m_enumToText.SetLabels(GetValue(), GetFirstValue(*m_paramInfo));
    const bool useFallback = m_text.IsEmpty() && m_fallback;
    m_paramInfo->SetValueToText(useFallback ? m_fallback.get() : &m_enumToText, false);
}

void CParamTextEnumValueBuilderString::SetCaseSensitive(bool caseSensitive) {
    m_enumToText.SetCaseSensitive(caseSensitive);
}

void CParamTextEnumValueBuilderString::Disconnect() {
    if (!m_paramInfo)
        return;
    IParamInfo& info = *m_paramInfo;
    m_paramInfo = nullptr;
    info.GetChangeEvent().RemoveListener(&m_infoListener);

    // The description outlives these converters.
    const IParamValueToText& converter = info.GetValueToText();
    if (&converter == &m_enumToText || &converter == m_fallback.get())
        info.SetValueToText(converter.Clone(), true);
}

void CParamTextEnumValueBuilderString::OnParamInfoChanged() {
    const int firstValue = GetFirstValue(*m_paramInfo);
    if (firstValue != m_enumToText.GetFirstValue())
        m_enumToText.SetLabels(GetValue(), firstValue);
}

}
