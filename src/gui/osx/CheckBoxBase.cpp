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
    Send(m_view, "setButtonType:"_sel, int(m_pushButtonLook ? AppKit::kPushOnPushOffButton : AppKit::kSwitchButton));
    if (m_pushButtonLook)
        Send(m_view, "setBezelStyle:"_sel, kRoundedBezel);
}

bool CCheckBoxBase::IsChecked() const {
    return Send<int>(m_view, "state"_sel) == 1;
}

void CCheckBoxBase::SetChecked(bool checked) {
    Send(m_view, "setState:"_sel, checked ? 1 : 0);
}

}
