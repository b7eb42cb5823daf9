#pragma once

#include "core/Ownership.h"
#include "gui/lightwidgets/LightWidget.h"

namespace Nexel::GUI::LightWidgets {

/// Shows any drawing object. One that isn't owned must outlive the widget.
class CGraphicsLightWidget : public CLightWidget {
public:
    CGraphicsLightWidget(Graphics::I2DGraphics* graphics, bool owned) : m_graphics(graphics, owned) { ConnectGraphics(); }
    ~CGraphicsLightWidget() override { DisconnectGraphics(); }

    Graphics::I2DGraphics& GetGraphics() override { return *m_graphics.GetObject(); }

private:
    Core::TOwnership<Graphics::I2DGraphics> m_graphics;
};

}
