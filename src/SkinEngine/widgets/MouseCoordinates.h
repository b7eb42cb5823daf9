#pragma once

#include <functional>

#include "graphics/2DRectangleGraphics.h"
#include "gui/lightwidgets/GraphicsLightWidget.h"
#include "SkinEngine/widgets/ParamPad.h"

namespace Nexel::DataModel::GUIWidgets {

/// Sets two parameters to the place of the mouse while it is pressed: `GetViewer()[0]` from left to right, `[1]` from the bottom up.
class CParamMouseCoordinates : public TStateWidget<TParamControls<2>>, private GUI::CMouseTarget {
protected:
    CParamMouseCoordinates(ICaptureParam& x, ICaptureParam& y) : TStateWidget(x, y) {}
    ~CParamMouseCoordinates() override { Release(); }

    GUI::IMouseTarget* GetMouseDelegate() override { return this; }

private:
    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnMouseMove(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;
    void Follow(const Core::C2DPoint& point);
    void Release();
};

using CGUIParamMouseCoordinates = TDrawnWidget<CParamMouseCoordinates, Graphics::C2DEmptyGraphics>;

/// Lets the mouse draw a rectangle around what shall fill the view, and sets zooms and offsets of the two axes to that. A double
/// click, or a click with the reset modifier, shows everything again. The first two parameters are the place of the mouse meanwhile.
class CXYZoomSelector : public TStateWidget<TParamControls<6>>, private GUI::CMouseTarget {
public:
    enum EControl { kX, kY, kXZoom, kYZoom, kXOffset, kYOffset };

    void SetColor(const Graphics::CRGBColor& color) { m_rectangle.SetColor(color); }
    /// See EResetModifierKey.
    void SetResetModifierKey(int key) { m_resetModifierKey = key; }

protected:
    CXYZoomSelector(ICaptureParam& x, ICaptureParam& y, ICaptureParam& xZoom, ICaptureParam& yZoom, ICaptureParam& xOffset,
                    ICaptureParam& yOffset);
    ~CXYZoomSelector() override;

    GUI::IMouseTarget* GetMouseDelegate() override { return this; }

private:
    void OnLeftButtonDown(const GUI::IMouseEvent& event) override;
    void OnLeftButtonUp(const GUI::IMouseEvent& event) override;
    void OnLeftDoubleClick(const GUI::IMouseEvent& event) override;
    void OnMouseMove(const GUI::IMouseEvent& event) override;
    void OnMouseDrag(const GUI::IMouseEvent& event) override;
    /// Hides the selection, and gives the parameters free.
    void Release();
    void Reset();
    /// The edits of zooms and offsets are one gesture.
    void EditView(const std::function<void()>& edit);
    /// Makes the part of the window from `from` to `to` the whole window.
    void ZoomAxis(EControl zoom, EControl offset, double from, double to);

    Graphics::C2DRectangleGraphics m_rectangle;
    GUI::LightWidgets::CGraphicsLightWidget m_selection{&m_rectangle, false};
    Core::C2DPoint m_start;
    int m_resetModifierKey = kNoResetKey;
};

using CGUIXYZoomSelector = TDrawnWidget<CXYZoomSelector, Graphics::C2DEmptyGraphics>;

}
