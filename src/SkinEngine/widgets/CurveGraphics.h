#pragma once

#include "datamodel/FunctionViewer.h"
#include "graphics/RGBColor.h"
#include "SkinEngine/widgets/AxesGraphics.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

/// What both drawings of curves have.
class CLineGraphics : public CAxesGraphics {
public:
    void SetColor(const Graphics::CRGBColor& color) { Change(m_color, color); }
    /// See IDrawSurface::SetPenStyle.
    void SetPenStyle(int style) { Change(m_penStyle, style); }
    /// True at first.
    void SetAntiAlias(bool antiAlias);
    bool IsAntiAlias() const { return m_antiAlias; }

protected:
    void Draw(Graphics::IDrawSurface& surface, const std::vector<Core::C2DFloatPoint>& points, bool joined) const;

    Graphics::CRGBColor m_color;

private:
    int m_penStyle = 0;
    bool m_antiAlias = true;
};

/// A curve, as a line or as bars. The x axis of a vertical viewer runs from the bottom up.
class CCurveGraphics : public CLineGraphics {
public:
    explicit CCurveGraphics(const Controls::CCurveViewer& viewer);

    /// One bar for each position of the x axis; for each sample of a continuous one.
    void SetBarGraph(bool bars) { Change(m_bars, bars); }
    /// How many points are worked out for each pixel; 1 at first.
    void SetSampleRate(double rate);

    using CLineGraphics::Draw;
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;

private:
    const Controls::IParamViewerConfig* GetHorizontalAxis() const override;
    const Controls::IParamViewerConfig* GetVerticalAxis() const override;
    void DrawBars(Graphics::IDrawSurface& surface) const;
    int GetSamplesCount() const;

    const Controls::CCurveViewer& m_viewer;
    bool m_bars = false;
    double m_sampleRate = 1.0;
};

/// Two curves over the same range: the first one's values lead to the right, the second one's up.
class CXYCurves {
public:
    CXYCurves(IConstCaptureCurve& x, IConstCaptureCurve& y) : x(x), y(y) {}

    Controls::CCurveViewer x;
    Controls::CCurveViewer y;
};

class CXYCurvesGraphics : public CLineGraphics {
public:
    explicit CXYCurvesGraphics(const CXYCurves& curves);

    /// False: dots.
    void SetCurveStyle(bool curve);
    bool IsCurveStyle() const { return m_curve; }
    /// How many points there are; 1024 at first.
    void SetPositionsCount(int count);
    int GetPositionsCount() const { return m_positionsCount; }

    using CLineGraphics::Draw;
    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;

private:
    const Controls::IParamViewerConfig* GetHorizontalAxis() const override { return &m_curves.x.GetYConfig(); }
    const Controls::IParamViewerConfig* GetVerticalAxis() const override { return &m_curves.y.GetYConfig(); }

    const CXYCurves& m_curves;
    bool m_curve = false;
    int m_positionsCount = 1024;
};

using CGUICurveViewer = TDrawnWidget<TViewerWidget<Controls::CCurveViewer>, CCurveGraphics>;
using CXYCurvesViewer = TDrawnWidget<TViewerWidget<CXYCurves>, CXYCurvesGraphics>;

}
