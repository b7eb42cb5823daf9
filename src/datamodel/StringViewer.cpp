#include "datamodel/StringViewer.h"

#include "core/CharString.h"

namespace Nexel::DataModel::Controls {

CBaseStringViewer::CBaseStringViewer(IConstCaptureString& string)
    : m_string(&string),
      m_valueCommand(this, &CBaseStringViewer::NotifyValueChanged),
      m_valueListener(std::in_place, string.GetValueChangedEvent(), &m_valueCommand) {}

void CBaseStringViewer::Follow(IConstCaptureString& string) {
    const Core::CCharString before(m_string->GetValue());
    m_string = &string;
    m_valueListener.emplace(string.GetValueChangedEvent(), &m_valueCommand);
    if (before != string.GetValue())
        NotifyValueChanged();
}

void CStringControl::Connect(ICaptureString* string) {
    EndCapture();
    m_string = string;
    Follow(*string);
}

void CStringControl::BeginCapture() {
    if (IsCaptured())
        return;
    SetCaptured(true);
    m_string->BeginCapture();
}

void CStringControl::EndCapture() {
    if (!IsCaptured())
        return;
    SetCaptured(false);
    m_string->EndCapture();
}

}
