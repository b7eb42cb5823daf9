#include "SkinEngine/widgets/ParamButton.h"

#include <cmath>

#include "SkinEngine/widgets/ParamMouseControl.h"

namespace Nexel::DataModel::GUIWidgets {

void CParamButton::OnClick(const GUI::IMouseEvent& event) {
    Controls::CParamControl& control = GetViewer();
    if (!control.IsEnabled())
        return;
    const Core::CLifeWatch life = GetLifeWatch();
    control.BeginCapture();
    if (IsResetKeyDown(m_resetModifierKey, event)) {
        control.SetToDefault();
    } else {
        const int last = control.GetPositionsCount() < 0 ? 1 : control.GetPositionsCount() - 1;
        const int next = static_cast<int>(std::lround(control.GetPosition() * last)) + 1;
        if (next <= last)
            control.SetPosition(double(next) / last);
        else if (m_loop)
            control.SetPosition(0.0);
    }
    if (!life.IsOver())
        control.EndCapture();
}

CParamToggleSwitch::CParamToggleSwitch(ICaptureParam& param) : TStateWidget(param) {
    ShowPosition();
}

void CParamToggleSwitch::OnClick() {
    Controls::CParamControl& control = GetViewer();
    if (!control.IsEnabled())
        return;
    const Core::CLifeWatch life = GetLifeWatch();
    control.BeginCapture();
    control.SetPosition(IsOn() ? 0.0 : 1.0);
    if (!life.IsOver())
        control.EndCapture();
}

void CActionButton::OnClick() {
    Controls::CActionControl& control = GetViewer();
    const Core::CLifeWatch life = GetLifeWatch();
    control.BeginCapture();
    control.GetAction().Execute();
    if (!life.IsOver())
        control.EndCapture();
}

}
