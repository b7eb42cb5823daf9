#pragma once

#include "SkinEngine/widgets/ParamKnobGraphics.h"
#include "SkinEngine/widgets/ParamMouseControl.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

/// What widgets with one parameter that is dragged do. See CParamMouseControl.
class CParamKnob : public TStateWidget<Controls::CParamControl> {
public:
    void SetResetModifierKey(int key) { m_mouseControl.SetResetModifierKey(key); }
    /// How many pixels the mouse travels over the whole range; -1: the widget's own.
    void SetPixelRange(int pixels) { m_mouseControl.SetPixelRange(pixels); }
    int GetPixelRange() const { return m_mouseControl.GetPixelRange(); }
    /// Whether it follows the mouse to the right, or up.
    void SetHorizontal(bool horizontal) { m_mouseControl.SetHorizontal(horizontal); }

protected:
    explicit CParamKnob(ICaptureParam& param, std::function<int()> getNaturalRange = {})
        : TStateWidget(param), m_mouseControl(GetViewer(), GetPushedState(), std::move(getNaturalRange)) {}

    GUI::IMouseTarget* GetMouseDelegate() override { return &m_mouseControl; }
    GUI::IKeyboardTarget* GetKeyboardDelegate() override { return &m_mouseControl; }

    CParamKnobMouseControl m_mouseControl;
};

using CGUIImageParamKnob = TDrawnWidget<CParamKnob, CParamKnobGraphics>;

/// Travels with the mouse, pixel by pixel, unless a pixel range is set.
class CSkinLinearParamSlider : public TDrawnWidget<CParamKnob, CParamSliderGraphics> {
public:
    explicit CSkinLinearParamSlider(ICaptureParam& param) : TDrawnWidget(param, [this] { return GetGraphics().GetTravel(); }) {}

    /// The track, and the way of the mouse.
    void SetHorizontal(bool horizontal) {
        CParamKnob::SetHorizontal(horizontal);
        GetGraphics().SetHorizontal(horizontal);
    }
};

}
