#include "graphics/3DGrid.h"

#include <GL/gl.h>
#include <cmath>

#include <vector>

#include "graphics/3DAxis.h"

namespace Nexel::GUI::OpenGL {

namespace {

constexpr int kDefaultLines = 11;
constexpr std::size_t kMostLines = 4096;

struct SGridAxis {
    explicit SGridAxis(const DataModel::Controls::CParamViewerConfig& config)
        : start(config.GetRangeStartPosition(false)),
          end(config.GetRangeEndPosition(false)),
          origin(config.GetDefaultPosition(false)) {
        const double step = GetAxis(config, kDefaultLines).step;
        // A deep zoom puts the ends any number of steps away, and a logarithmic axis may put the origin infinitely far.
        if (!std::isfinite(origin))
            return;
        for (double line = origin; line < end + step / 4 && lines.size() < kMostLines; line += step)
            lines.push_back(line);
        for (double line = origin - step; line > start - step / 4 && lines.size() < 2 * kMostLines; line -= step)
            lines.push_back(line);
    }

    double start;
    double end;
    double origin;
    std::vector<double> lines;
};

void DrawLine(double x0, double y0, double z0, double x1, double y1, double z1) {
    glVertex3d(x0, y0, z0);
    glVertex3d(x1, y1, z1);
}

}

C3DGrid::C3DGrid(const DataModel::Objects::IConstParamInfo& x, const DataModel::Objects::IConstParamInfo& y,
                 const DataModel::Objects::IConstParamInfo& z)
    : m_x(x), m_y(y), m_z(z) {
    for (const auto* config : {&m_x, &m_y, &m_z})
        config->GetChangeEvent().AddListener(m_invalidate);
}

C3DGrid::~C3DGrid() {
    for (const auto* config : {&m_x, &m_y, &m_z})
        config->GetChangeEvent().RemoveListener(&m_invalidate);
}

void C3DGrid::Draw() {
    for (const auto* config : {&m_x, &m_y, &m_z})
        if (GetAxis(*config, kDefaultLines).count < 2)
            return;
    const SGridAxis x(m_x);
    const SGridAxis y(m_y);
    const SGridAxis z(m_z);
    UseColor(m_color, GetOpacity());
    glBegin(GL_LINES);
    for (const double line : x.lines) {
        DrawLine(line, y.start, z.origin, line, y.end, z.origin);
        DrawLine(line, y.origin, z.start, line, y.origin, z.end);
    }
    for (const double line : y.lines) {
        DrawLine(x.start, line, z.origin, x.end, line, z.origin);
        DrawLine(x.origin, line, z.start, x.origin, line, z.end);
    }
    for (const double line : z.lines) {
        DrawLine(x.origin, y.start, line, x.origin, y.end, line);
        DrawLine(x.start, y.origin, line, x.end, y.origin, line);
    }
    glEnd();
}

}
