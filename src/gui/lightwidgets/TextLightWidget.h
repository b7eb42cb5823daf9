#pragma once

#include "datamodel/CaptureText.h"
#include "graphics/TextDrawer.h"
#include "gui/lightwidgets/LightWidget.h"

namespace Nexel::GUI::LightWidgets {

/// Shows a text, at first none, in the system's colours. Font, format and colours are the drawing object's.
class CTextLightWidget : public CLightWidget {
public:
    /// `transparent`: without a background.
    explicit CTextLightWidget(bool transparent);
    ~CTextLightWidget() override { DisconnectGraphics(); }

    Graphics::CTextDrawer& GetGraphics() override { return m_drawer; }
    DataModel::CCaptureText& GetText() { return m_text; }

private:
    DataModel::CCaptureText m_text{""};
    Graphics::CTextDrawer m_drawer{m_text};
};

}
