#include "datamodel/CaptureString.h"

namespace Nexel::DataModel::Objects {

CConstCaptureString::CConstCaptureString(const char* text) : m_text(text) {}

const char* CConstCaptureString::GetValue() const {
    return m_text.GetString();
}

void CCaptureString::SetValue(const char* text) {
    if (!CanBeWritten() || m_text == text)
        return;
    StoreValue(text);
    NotifyValueChanged();
}

void CCaptureString::StoreValue(const char* text) {
    m_text = text;
}

}
