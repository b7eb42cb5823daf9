#include "gui/osx/CheckBoxBase.h"

#include "platform/appkit/Control.h"

namespace Nexel::GUI::Widgets {

using Foundation::Send;

namespace {

constexpr int kRoundedBezel = 1;

}

bool CCheckBoxBase::Create(IWidget& parent) {
    if (!CreateButton(parent, "CCheckBoxBase"))
        return false;
    ApplyLook();
    Invalidate();
    return true;
}

void CCheckBoxBase::SetPushButtonLook(bool pushButton) {
    m_pushButtonLook = pushButton;
    ApplyLook();
}

void CCheckBoxBase::ApplyLook() {
    Send(m_native, "setButtonType:"_sel, int(m_pushButtonLook ? AppKit::kPushOnPushOffButton : AppKit::kSwitchButton));
    if (m_pushButtonLook)
        Send(m_native, "setBezelStyle:"_sel, kRoundedBezel);
}

bool CCheckBoxBase::IsChecked() const {
    return Send<int>(m_native, "state"_sel) == 1;
}

void CCheckBoxBase::SetChecked(bool checked) {
    Send(m_native, "setState:"_sel, checked ? 1 : 0);
}

}
