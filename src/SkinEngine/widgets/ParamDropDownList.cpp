#include "SkinEngine/widgets/ParamDropDownList.h"

#include <algorithm>
#include <cmath>

#include "gui/osx/Menu.h"

namespace Nexel::DataModel::GUIWidgets {

namespace {

constexpr int kContinuousItems = 11;
/// Of more positions, which nobody could find in a menu, it offers this many at even distances.
constexpr int kMostItems = 4096;

}

CParamDropDownList::CParamDropDownList(ICaptureParam& param) : TStateWidget(param) {
    m_mouseControl.SetExecuteOnMouseDown(true);
}

void CParamDropDownList::OpenMenu() {
    Controls::CParamControl& control = GetViewer();
    GUI::IWidget* host = GetHostWidget();
    if (!control.IsEnabled() || !host)
        return;
    const int positions = control.GetPositionsCount();
    const int count = positions < 0 ? kContinuousItems : std::min(positions, kMostItems);
    const double last = std::max(count - 1, 1);
    m_converter.SetParamInfo(control.GetParamInfo());
    GUI::CPopupMenu menu;
    for (int i = 0; i < count; ++i)
        menu.AddItem(Objects::GetValueText(m_converter, control.PositionToValue(i / last)).GetString());
    menu.SetItemChecked(static_cast<int>(std::lround(control.GetPosition() * last)), true);

    const Core::CLifeWatch life = GetLifeWatch();
    Core::C2DPoint corner(0, GetSize().height);
    ClientToScreen(corner);
    const int chosen = menu.Show(*host, corner);
    if (life.IsOver())
        return;
    // The menu has taken the release of the button.
    m_mouseControl.Release();
    if (chosen < 0)
        return;
    control.BeginCapture();
    control.SetPosition(chosen / last);
    if (!life.IsOver())
        control.EndCapture();
}

}
