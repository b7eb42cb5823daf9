#pragma once

#include "datamodel/FunctionViewer.h"
#include "graphics/RGBColor.h"
#include "SkinEngine/widgets/AxesGraphics.h"
#include "SkinEngine/widgets/ViewerWidget.h"

namespace Nexel::DataModel::GUIWidgets {

struct SGridAxes {
    SGridAxes(const Objects::IConstParamInfo& x, const Objects::IConstParamInfo& y) : x(x), y(y) {}

    Controls::CParamViewerConfig x;
    Controls::CParamViewerConfig y;
};

/// A line for each position of the axes, for the subdivisions between them, and for the origin: the default values.
class CGridGraphics : public CAxesGraphics {
public:
    struct SLines {
        Graphics::CRGBColor color;
        /// See IDrawSurface::SetPenStyle.
        int penStyle = 0;

        bool operator==(const SLines&) const = default;
    };

    explicit CGridGraphics(const SGridAxes& axes);
    explicit CGridGraphics(const Controls::CCurveViewer& viewer);

    void SetLines(const SLines& lines) { Change(m_lines, lines); }
    void SetOriginLines(const SLines& lines) { Change(m_originLines, lines); }
    void SetSubdivisionLines(const SLines& lines) { Change(m_subdivisionLines, lines); }
    /// How many lines come between two of the grid.
    void SetSubdivisionCounts(int x, int y);
    /// The vertical lines.
    void ShowXLines(bool show) { Change(m_showX, show); }
    void ShowYLines(bool show) { Change(m_showY, show); }

    void Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion* region) override;

private:
    const Controls::IParamViewerConfig* GetHorizontalAxis() const override;
    const Controls::IParamViewerConfig* GetVerticalAxis() const override;

    void DrawAxis(Graphics::IDrawSurface& surface, const Controls::CParamViewerConfig& axis, int subdivisions) const;
    void DrawLine(Graphics::IDrawSurface& surface, const SLines& lines, bool vertical, double position) const;

    const Controls::CParamViewerConfig& m_x;
    const Controls::CParamViewerConfig& m_y;
    /// Whose orientation counts; may be none.
    const Controls::CCurveViewer* m_curve = nullptr;
    SLines m_lines;
    SLines m_originLines;
    SLines m_subdivisionLines;
    Core::C2DSize m_subdivisionCounts;
    bool m_showX = true;
    bool m_showY = true;
};

using CGUIGrid = TDrawnWidget<TViewerWidget<SGridAxes>, CGridGraphics>;
using CGUICurveGridViewer = TDrawnWidget<TViewerWidget<Controls::CCurveViewer>, CGridGraphics>;

}
