#include "SkinEngine/widgets/CurveGraphics.h"

#include <algorithm>
#include <cmath>

#include "graphics/IDrawSurface.h"

namespace Nexel::DataModel::GUIWidgets {

namespace {

constexpr int kMostSamples = 1 << 16;

/// Far enough outside for a line to leave the area, and near enough to draw.
double Limit(double position) {
    return std::clamp(position, -2.0, 3.0);
}

}

void CLineGraphics::SetAntiAlias(bool antiAlias) {
    Change(m_antiAlias, antiAlias);
}

void CLineGraphics::Draw(Graphics::IDrawSurface& surface, const std::vector<Core::C2DFloatPoint>& points, bool joined) const {
    surface.SaveState();
    surface.SetPenColor(m_color);
    surface.SetPenStyle(m_penStyle);
    const auto draw = [&](const auto& drawn) {
        const int count = static_cast<int>(drawn.size());
        if (joined)
            surface.DrawPolyline(drawn.data(), count);
        else
            surface.DrawPoints(drawn.data(), count);
    };
    if (m_antiAlias) {
        draw(points);
    } else {
        std::vector<Core::C2DPoint> pixels;
        pixels.reserve(points.size());
        for (const Core::C2DFloatPoint& point : points)
            pixels.emplace_back(static_cast<int>(std::lround(point.x)), static_cast<int>(std::lround(point.y)));
        draw(pixels);
    }
    surface.RestoreState();
}

CCurveGraphics::CCurveGraphics(const Controls::CCurveViewer& viewer) : m_viewer(viewer) {
    RedrawAt(viewer.GetUpdateEvent());
}

void CCurveGraphics::SetSampleRate(double rate) {
    if (rate > 0.0)
        Change(m_sampleRate, rate);
}

const Controls::IParamViewerConfig* CCurveGraphics::GetHorizontalAxis() const {
    return m_viewer.IsVertical() ? &m_viewer.GetYConfig() : &m_viewer.GetXConfig();
}

const Controls::IParamViewerConfig* CCurveGraphics::GetVerticalAxis() const {
    return m_viewer.IsVertical() ? &m_viewer.GetXConfig() : &m_viewer.GetYConfig();
}

int CCurveGraphics::GetSamplesCount() const {
    const int length = m_viewer.IsVertical() ? GetSize().height : GetSize().width;
    return static_cast<int>(std::clamp(length * m_sampleRate + 0.5, 2.0, double(kMostSamples)));
}

void CCurveGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    if (GetSize().width <= 0 || GetSize().height <= 0)
        return;
    if (m_bars) {
        DrawBars(surface);
        return;
    }
    const int count = GetSamplesCount();
    std::vector<Core::C2DFloatPoint> points;
    points.reserve(static_cast<std::size_t>(count));
    for (int i = 0; i < count; ++i) {
        const double along = double(i) / (count - 1);
        const double value = m_viewer.GetValuePosition(along, false);
        if (!std::isnan(value)) {
            const double across = Limit(value);
            points.push_back(m_viewer.IsVertical() ? Core::C2DFloatPoint(ToX(across), ToY(along))
                                                   : Core::C2DFloatPoint(ToX(along), ToY(across)));
            continue;
        }
        // The line has a gap where the curve has no value.
        Draw(surface, points, true);
        points.clear();
    }
    Draw(surface, points, true);
}

void CCurveGraphics::DrawBars(Graphics::IDrawSurface& surface) const {
    const Controls::CParamViewerConfig& axis = m_viewer.GetXConfig();
    const int positions = axis.GetZoomedPositionsCount();
    const bool stepped = positions > 0 && positions <= kMostSamples;
    const int count = stepped ? positions : GetSamplesCount();
    const double zoom = stepped ? axis.GetZoom() : 1.0;
    const double shift = stepped ? (zoom - 1.0) * axis.GetOffset() : 0.0;
    const Core::C2DSize size = GetSize();
    const int length = m_viewer.IsVertical() ? size.height : size.width;
    const int height = m_viewer.IsVertical() ? size.width : size.height;

    surface.SaveState();
    surface.SetFillColor(m_color);
    for (int i = 0; i < count; ++i) {
        // All bars share the length of the axis evenly, with a gap between them where there is room for one.
        const int begin = static_cast<int>(std::lround((double(i) / count * zoom - shift) * length));
        const int end = static_cast<int>(std::lround((double(i + 1) / count * zoom - shift) * length));
        if (end <= 0 || begin >= length)
            continue;
        const double value = m_viewer.GetValuePosition((count > 1 ? double(i) / (count - 1) : 0.0) * zoom - shift, true);
        if (std::isnan(value))
            continue;
        const int width = end - begin > 2 ? end - begin - 1 : end - begin;
        const int bar = static_cast<int>(std::lround(value * height));
        // From the side of the minimum.
        const auto [from, to] = m_viewer.GetYConfig().IsReverse() ? std::pair(bar, height) : std::pair(0, bar);
        surface.FillRectangle(m_viewer.IsVertical() ? Core::C2DRectangle(from, size.height - begin - width, to - from, width)
                                                    : Core::C2DRectangle(begin, size.height - to, width, to - from));
    }
    surface.RestoreState();
}

CXYCurvesGraphics::CXYCurvesGraphics(const CXYCurves& curves) : m_curves(curves) {
    RedrawAt(curves.x.GetUpdateEvent());
    RedrawAt(curves.y.GetUpdateEvent());
}

void CXYCurvesGraphics::SetCurveStyle(bool curve) {
    Change(m_curve, curve);
}

void CXYCurvesGraphics::SetPositionsCount(int count) {
    Change(m_positionsCount, std::clamp(count, 0, kMostSamples));
}

void CXYCurvesGraphics::Draw(Graphics::IDrawSurface& surface, const Graphics::ISimple2DRegion*) {
    std::vector<Core::C2DFloatPoint> points;
    points.reserve(static_cast<std::size_t>(m_positionsCount));
    for (int i = 0; i < m_positionsCount; ++i) {
        const double position = m_positionsCount > 1 ? double(i) / (m_positionsCount - 1) : 0.0;
        const double x = m_curves.x.GetValuePosition(position, false);
        const double y = m_curves.y.GetValuePosition(position, false);
        if (!std::isnan(x) && !std::isnan(y))
            points.emplace_back(ToX(Limit(x)), ToY(Limit(y)));
    }
    Draw(surface, points, m_curve);
}

}
