#pragma once

#include <algorithm>

#include "datamodel/ParamViewerConfig.h"

namespace Nexel::GUI::OpenGL {

/// How an axis is divided for drawing.
struct S3DAxis {
    int count;
    /// From one position to the next; the window is 1 wide.
    double step;
};

/// `fallback` positions where the axis has no steps of its own. An integer may have millions: more than can be seen don't count.
inline S3DAxis GetAxis(const DataModel::Controls::CParamViewerConfig& config, int fallback) {
    constexpr int kMostPositions = 2048;
    const int count = config.GetPositionsCount() == -1 ? fallback : config.GetPositionsCount();
    const double visible = config.GetVisiblePositionsCount();
    const double step = 1.0 / ((visible > 1.0 ? visible : count) - 1.0);
    // Fewer of them reach as far in longer steps.
    return count <= kMostPositions ? S3DAxis{count, step} : S3DAxis{kMostPositions, step * (count - 1) / (kMostPositions - 1)};
}

}
