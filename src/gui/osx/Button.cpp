#include "gui/osx/Button.h"

#include "platform/appkit/Control.h"

namespace Nexel::GUI::Widgets {

using Foundation::Send;

namespace {

constexpr int kRoundedBezel = 1;

}

bool CButton::Create(IWidget& parent) {
    if (!CreateButton(parent, "CButton"))
        return false;
    Send(m_native, "setButtonType:"_sel, int(AppKit::kMomentaryButton));
    Send(m_native, "setBezelStyle:"_sel, kRoundedBezel);
    return true;
}

void CButton::SetDefault(bool isDefault) {
    NativeObject* window = GetOwningWindow();
    NativeObject* cell = Send<NativeObject*>(m_native, "cell"_sel);
    if (isDefault)
        Send(window, "setDefaultButtonCell:"_sel, cell);
    else if (cell && Send<NativeObject*>(window, "defaultButtonCell"_sel) == cell)
        Send(window, "setDefaultButtonCell:"_sel, nullptr);
}

}
