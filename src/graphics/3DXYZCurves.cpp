#include "graphics/3DXYZCurves.h"

#include <GL/gl.h>

#include <algorithm>
#include <vector>

namespace Nexel::GUI::OpenGL {

C3DXYZCurves::C3DXYZCurves(DataModel::IConstCaptureCurve& x, DataModel::IConstCaptureCurve& y) : m_x(x), m_y(y) {
    m_x.GetUpdateEvent().AddListener(m_invalidate);
    m_y.GetUpdateEvent().AddListener(m_invalidate);
}

C3DXYZCurves::~C3DXYZCurves() {
    m_x.GetUpdateEvent().RemoveListener(&m_invalidate);
    m_y.GetUpdateEvent().RemoveListener(&m_invalidate);
}

void C3DXYZCurves::Draw() {
    const int count = std::min(m_positionsCount, 65536);
    if (count < 2)
        return;
    struct SPoint {
        double x;
        double y;
        double z;
    };
    const auto getPosition = [count](const DataModel::Controls::CCurveViewer& viewer, int index) {
        const double start = viewer.GetXConfig().GetRangeStartPosition(false);
        const double end = viewer.GetXConfig().GetRangeEndPosition(false);
        return start + index * ((end - start) / (count - 1));
    };
    std::vector<SPoint> points;
    for (int i = 0; i < count; ++i) {
        const double first = getPosition(m_x, i);
        const double second = getPosition(m_y, i);
        points.push_back({m_x.GetValuePosition(first, false), m_y.GetValuePosition(second, false), (first + second) / 2.0});
    }

    UseColor(m_color, GetOpacity());
    glBegin(GL_LINES);
    for (std::size_t i = 1; i < points.size(); ++i) {
        glVertex3d(points[i - 1].x, points[i - 1].y, points[i - 1].z);
        glVertex3d(points[i].x, points[i].y, points[i].z);
    }
    glEnd();

    // A band between the curve and the line through the default values.
    const double x = m_x.GetYConfig().GetDefaultPosition(false);
    const double y = m_y.GetYConfig().GetDefaultPosition(false);
    UseColor(m_color, GetOpacity() * 0.5f);
    glBegin(GL_QUADS);
    for (std::size_t i = 1; i < points.size(); ++i) {
        glVertex3d(x, y, points[i - 1].z);
        glVertex3d(points[i - 1].x, points[i - 1].y, points[i - 1].z);
        glVertex3d(points[i].x, points[i].y, points[i].z);
        glVertex3d(x, y, points[i].z);
    }
    glEnd();
}

}
