#include "datamodel/CaptureText.h"

namespace Nexel::DataModel {

CCaptureText::CCaptureText(const char* text) : m_text(text) {}

const char* CCaptureText::GetValue() const {
    return m_text.GetString();
}

void CCaptureText::SetValue(const char* text) {
    m_text = text;
    NotifyValueChanged();
}

}
