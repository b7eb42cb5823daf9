#pragma once

#include "datamodel/ParamDataToText.h"
#include "datamodel/ParamViewer.h"
#include "graphics/2DEmptyGraphics.h"
#include "graphics/PushableImageWidgetGraphics.h"
#include "SkinEngine/widgets/ClickMouseControl.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

/// Opens a menu with all positions of its parameter.
class CParamDropDownList : public TStateWidget<Controls::CParamControl> {
public:
    /// How the values are written.
    Objects::CParamDataToText& GetConverter() { return m_converter; }

protected:
    explicit CParamDropDownList(ICaptureParam& param);

    GUI::IMouseTarget* GetMouseDelegate() override { return &m_mouseControl; }

private:
    void OpenMenu();

    Objects::CParamDataToText m_converter{"%.0f", false, "{text_value}"};
    CClickMouseControl m_mouseControl{*this, GetPushedState(), [this](const GUI::IMouseEvent&) { OpenMenu(); }};
};

using CGUIImageParamDropDownList = TDrawnWidget<CParamDropDownList, CPushableImageWidgetGraphics>;
using CGUIInvisibleParamDropDownList = TDrawnWidget<CParamDropDownList, Graphics::C2DEmptyGraphics>;

}
