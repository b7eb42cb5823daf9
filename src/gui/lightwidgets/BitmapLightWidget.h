#pragma once

#include "graphics/ImageGraphics.h"
#include "gui/lightwidgets/LightWidget.h"

namespace Nexel::GUI::LightWidgets {

/// Shows an image, which is chosen through the drawing object.
class CBitmapLightWidget : public CLightWidget {
public:
    CBitmapLightWidget() { ConnectGraphics(); }
    ~CBitmapLightWidget() override { DisconnectGraphics(); }

    Graphics::CImageGraphics& GetGraphics() override { return m_graphics; }

private:
    Graphics::CImageGraphics m_graphics;
};

}
