#include "graphics/3DColorSurface.h"

#include <GL/gl.h>

#include <algorithm>
#include <utility>

#include "graphics/3DAxis.h"

namespace Nexel::GUI::OpenGL {

C3DColorSurface::C3DColorSurface(DataModel::IConstCaptureSurface& surface) : m_viewer(surface) {
    m_viewer.GetUpdateEvent().AddListener(m_invalidate);
}

C3DColorSurface::~C3DColorSurface() {
    m_viewer.GetUpdateEvent().RemoveListener(&m_invalidate);
}

void C3DColorSurface::SetLowColor(const Graphics::CRGBColor& color) {
    m_gradient.SetStartColor(color);
    Change(m_lowColor, color);
}

void C3DColorSurface::SetHighColor(const Graphics::CRGBColor& color) {
    m_gradient.SetEndColor(color);
    Change(m_highColor, color);
}

C3DColorSurface::SPoint C3DColorSurface::GetPoint(double x, double y) const {
    SPoint point;
    point.z = m_viewer.GetValuePosition(x, y, false);
    m_gradient.GetColor(std::clamp(point.z, 0.0, 1.0), point.color);
    return point;
}

void C3DColorSurface::DrawPoint(double x, double y, const SPoint& point) const {
    glColor4d(point.color.red, point.color.green, point.color.blue, GetOpacity());
    glVertex3d(x, y, point.z);
}

void C3DColorSurface::Draw() {
    constexpr int kDefaultPositions = 128;
    const S3DAxis xAxis = GetAxis(m_viewer.GetXConfig(), kDefaultPositions);
    const S3DAxis yAxis = GetAxis(m_viewer.GetYConfig(), kDefaultPositions);
    if (xAxis.count < 2 || yAxis.count < 2)
        return;
    const double xStart = m_viewer.GetXConfig().GetRangeStartPosition(false);
    const double yStart = m_viewer.GetYConfig().GetRangeStartPosition(false);

    glPolygonMode(GL_FRONT_AND_BACK, m_drawStyle == E3DDrawStyle::Points      ? GL_POINT
                                     : m_drawStyle == E3DDrawStyle::Wireframe ? GL_LINE
                                                                              : GL_FILL);
    m_column.resize(static_cast<std::size_t>(yAxis.count));
    for (int j = 0; j < yAxis.count; ++j)
        m_column[static_cast<std::size_t>(j)] = GetPoint(xStart, yStart + j * yAxis.step);
    glBegin(GL_QUADS);
    for (int i = 1; i < xAxis.count; ++i) {
        const double x = xStart + (i - 1) * xAxis.step;
        const double nextX = x + xAxis.step;
        double y = yStart;
        SPoint next = GetPoint(nextX, y);
        SPoint old = std::exchange(m_column[0], next);
        for (std::size_t j = 1; j < m_column.size(); ++j) {
            const double nextY = y + yAxis.step;
            const SPoint corner = GetPoint(nextX, nextY);
            DrawPoint(x, y, old);
            DrawPoint(nextX, y, next);
            DrawPoint(nextX, nextY, corner);
            DrawPoint(x, nextY, m_column[j]);
            next = corner;
            old = std::exchange(m_column[j], corner);
            y = nextY;
        }
    }
    glEnd();
}

}
