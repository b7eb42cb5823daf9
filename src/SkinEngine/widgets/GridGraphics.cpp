#include "SkinEngine/widgets/GridGraphics.h"

#include <algorithm>
#include <cmath>

#include "datamodel/IParamInfo.h"
#include "graphics/IDrawSurface.h"

namespace Nexel::DataModel::GUIWidgets {

CGridGraphics::CGridGraphics(const SGridAxes& axes) : m_x(axes.x), m_y(axes.y) {
    RedrawAt(axes.x.GetChangeEvent());
    RedrawAt(axes.y.GetChangeEvent());
}

CGridGraphics::CGridGraphics(const Controls::CCurveViewer& viewer)
    : m_x(viewer.GetXConfig()), m_y(viewer.GetYConfig()), m_curve(&viewer) {
    RedrawAt(viewer.GetConfigChangeEvent());
}

void CGridGraphics::SetSubdivisionCounts(int x, int y) {
    Change(m_subdivisionCounts, {x, y});
}

const Controls::IParamViewerConfig* CGridGraphics::GetHorizontalAxis() const {
    return m_curve && m_curve->IsVertical() ? &m_y : &m_x;
}

const Controls::IParamViewerConfig* CGridGraphics::GetVerticalAxis() const {
    return m_curve && m_curve->IsVertical() ? &m_x : &m_y;
}

void CGridGraphics::DrawLine(Graphics::IDrawSurface& surface, const SLines& lines, bool vertical, double position) const {
    if (!(position >= -1e-6 && position <= 1.0 + 1e-6))
        return;
    surface.SetPenColor(lines.color);
    surface.SetPenStyle(lines.penStyle);
    const Core::C2DSize size = GetSize();
    const int place = static_cast<int>(std::lround(vertical ? ToX(position) : ToY(position)));
    if (vertical)
        surface.DrawLine(Core::C2DPoint(place, 0), Core::C2DPoint(place, size.height - 1));
    else
        surface.DrawLine(Core::C2DPoint(0, place), Core::C2DPoint(size.width - 1, place));
}

void CGridGraphics::DrawAxis(Graphics::IDrawSurface& surface, const Controls::CParamViewerConfig& axis, int subdivisions) const {
    const bool vertical = &axis == GetHorizontalAxis();
    const std::vector<double> marks = GetMarks(axis);
    if (marks.size() > 1) {
        // With many lines to a pixel, more of them look no different.
        const double pixels = (marks[1] - marks[0]) * (vertical ? GetSize().width : GetSize().height);
        subdivisions = static_cast<int>(std::min<double>(subdivisions, 16 * pixels));
    }
    for (std::size_t i = 0; i + 1 < marks.size() && subdivisions > 0; ++i) {
        // Even steps of the value, as on logarithmic paper.
        const double from = axis.PositionToValue(marks[i]);
        const double to = axis.PositionToValue(marks[i + 1]);
        for (int j = 1; j <= subdivisions; ++j)
            DrawLine(surface, m_subdivisionLines, vertical, axis.ValueToExactPosition(from + (to - from) * j / (subdivisions + 1)));
    }
    for (const double mark : marks)
        DrawLine(surface, m_lines, vertical, mark);
}

void CGridGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    surface.SaveState();
    if (m_showX)
        DrawAxis(surface, m_x, m_subdivisionCounts.width);
    if (m_showY)
        DrawAxis(surface, m_y, m_subdivisionCounts.height);
    // Above all others.
    for (const auto& [axis, shown] : {std::pair(&m_x, m_showX), std::pair(&m_y, m_showY)})
        if (shown)
            DrawLine(surface, m_originLines, axis == GetHorizontalAxis(),
                     axis->ValueToExactPosition(axis->GetParamInfo().GetDefaultValue()));
    surface.RestoreState();
}

}
