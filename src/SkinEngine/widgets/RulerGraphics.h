#pragma once

#include <memory>

#include "datamodel/FunctionViewer.h"
#include "datamodel/ParamDataToText.h"
#include "graphics/IFont.h"
#include "graphics/RGBColor.h"
#include "SkinEngine/widgets/AxesGraphics.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

/// The values along an axis. Labels that would touch each other are left out.
class CGUIRulerGraphics : public CAxesGraphics {
public:
    explicit CGUIRulerGraphics(const Controls::CParamViewerConfig& axis);

    /// How the values are written.
    Objects::CParamDataToText& GetConverter() { return m_converter; }
    void SetColor(const Graphics::CRGBColor& color) { Change(m_color, color); }
    void SetFont(const Graphics::IFont& font);
    /// Before the first and after the last position.
    void SetMargin(int pixels) { Change(m_margin, pixels); }
    /// Labels have their middle at their position. Only when this is true, those at the ends may reach beyond the area, and are cut.
    void SetCentered(bool centered) { Change(m_centered, centered); }
    void SetVertical(bool vertical) { Change(m_vertical, vertical); }
    /// Takes the height that one label needs.
    void FitHeightToText();

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;

private:
    const Controls::IParamViewerConfig* GetHorizontalAxis() const override { return GetIf(!m_vertical, m_axis); }
    const Controls::IParamViewerConfig* GetVerticalAxis() const override { return GetIf(m_vertical, m_axis); }
    void OnAxesChanged() override;

    const Controls::CParamViewerConfig& m_axis;
    Objects::CParamDataToText m_converter{"%.0f", true, "{value}"};
    Core::TConstCommand<CGUIRulerGraphics> m_onConverter{this, &CGUIRulerGraphics::NotifyRedraw};
    CoreUtilities::CCallbackHelper m_converterListener{m_converter.GetChangeEvent(), &m_onConverter};
    Graphics::CRGBColor m_color;
    std::unique_ptr<Graphics::IFont> m_font;
    int m_margin = 0;
    bool m_centered = false;
    bool m_vertical = false;
};

/// The ruler below, or beside, a curve.
class CXCurveRulerGraphics : public CGUIRulerGraphics {
public:
    explicit CXCurveRulerGraphics(const Controls::CCurveViewer& viewer) : CGUIRulerGraphics(viewer.GetXConfig()) {}
};

class CYCurveRulerGraphics : public CGUIRulerGraphics {
public:
    explicit CYCurveRulerGraphics(const Controls::CCurveViewer& viewer) : CGUIRulerGraphics(viewer.GetYConfig()) { SetVertical(true); }
};

using CGUIRuler = TDrawnWidget<TViewerWidget<Controls::CParamViewerConfig>, CGUIRulerGraphics>;
using CGUIXCurveRuler = TDrawnWidget<TViewerWidget<Controls::CCurveViewer>, CXCurveRulerGraphics>;
using CGUIYCurveRuler = TDrawnWidget<TViewerWidget<Controls::CCurveViewer>, CYCurveRulerGraphics>;

}
