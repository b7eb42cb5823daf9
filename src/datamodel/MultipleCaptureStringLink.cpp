#include "datamodel/MultipleCaptureStringLink.h"

namespace Nexel::DataModel::Objects {

void CMultipleCaptureStringLink::SetSeparator(const char* separator) {
    if (m_separator == separator)
        return;
    m_separator = separator;
    OnSettingChanged();
}

void CMultipleCaptureStringLink::Update(const IConstCaptureString*) {
    Core::CCharString text;
    for (const auto& item : m_sources) {
        if (item != m_sources.front())
            text.Append(m_separator);
        text.Append(item->source.GetValue());
    }
    for (ICaptureString* target : m_targets)
        target->SetValue(text.GetString());
}

}
