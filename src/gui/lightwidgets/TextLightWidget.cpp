#include "gui/lightwidgets/TextLightWidget.h"

#include "gui/osx/NativeCursor.h"

namespace Nexel::GUI::LightWidgets {

CTextLightWidget::CTextLightWidget(bool transparent) {
    m_drawer.SetTransparent(transparent);
    m_drawer.SetBackgroundColor(OSX::GetSystemColor(OSX::ESystemColor::WindowBackground));
    m_drawer.SetTextColor(OSX::GetSystemColor(OSX::ESystemColor::Text));
    ConnectGraphics();
}

}
