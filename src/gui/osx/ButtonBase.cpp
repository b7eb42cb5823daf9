#include "gui/osx/ButtonBase.h"

#include "gui/osx/ActionTarget.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/foundation/Values.h"

namespace Nexel::GUI::Widgets {

using Foundation::Send;

CButtonBase::CButtonBase(const Core::C2DSize& size) : m_actionTarget(OSX::CreateActionTarget(&m_onClick)) {
    SetSize(size);
    SetCanBecomeKeyView(true);
}

bool CButtonBase::CreateButton(IWidget& parent, const char* role) {
    if (!CreateNativeViewOfClass(parent.GetNativeHandle(), Foundation::Class::Find("NSButton"), role))
        return false;
    Send(m_native, "setAllowsMixedState:"_sel, false);
    Send(m_native, "setAction:"_sel, OSX::GetActionSelector());
    Send(m_native, "setTarget:"_sel, m_actionTarget);
    return true;
}

void CButtonBase::OnUnlink() {
    Send(m_native, "setTarget:"_sel, nullptr);
}

void CButtonBase::NotifyClick() {
    const Core::CLifeWatch life(m_linkLife);
    OnNativeClick();
    if (!life.IsOver())
        m_clickEvent.Notify();
}

void CButtonBase::PerformClick() {
    Send(m_native, "performClick:"_sel, nullptr);
}

void CButtonBase::SetText(const char* text) {
    m_text = text;
    Send(m_native, "setTitle:"_sel, Foundation::String::Create(text));
}

const char* CButtonBase::GetText() const {
    const OSX::CAutoreleasePool pool;
    if (m_native)
        m_text = Foundation::GetText(Send<NativeObject*>(m_native, "title"_sel)).c_str();
    return m_text.GetString();
}

}
