#include "SkinEngine/widgets/AxesGraphics.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Nexel::DataModel::GUIWidgets {

namespace {

constexpr int kContinuousSteps = 10;
/// More of them in sight can't be told apart.
constexpr int kMostMarks = 4096;

}

int CAxesGraphics::GetExtraPixels(const Controls::IParamViewerConfig* axis, int length) {
    const double pixels = axis ? (axis->GetZoom() - 1.0) * length : 0.0;
    return static_cast<int>(std::min(pixels + 0.5, double(std::numeric_limits<int>::max())));
}

void CAxesGraphics::NotifyGeometry() {
    const Core::C2DSize extraPixels(GetXExtraPixels(), GetYExtraPixels());
    if (extraPixels == m_lastExtraPixels)
        return;
    m_lastExtraPixels = extraPixels;
    m_geometryEvent.Notify();
}

void CAxesGraphics::SetSize(const Core::C2DSize& size) {
    C2DGraphicsBase::SetSize(size);
    NotifyGeometry();
}

bool CAxesGraphics::HitTest(const Core::C2DPoint& point) const {
    return Core::C2DRectangle({}, GetSize()).Contains(point);
}

void CAxesGraphics::RedrawAt(Core::IEventProvider& event) {
    m_listeners.push_back(std::make_unique<CoreUtilities::CCallbackHelper>(event, &m_onChange));
}

void CAxesGraphics::OnAxesChanged() {
    NotifyGeometry();
    NotifyRedraw();
}

float CAxesGraphics::ToX(double position) const {
    return static_cast<float>(position * (GetSize().width - 1));
}

float CAxesGraphics::ToY(double position) const {
    return static_cast<float>((1.0 - position) * (GetSize().height - 1));
}

std::vector<double> CAxesGraphics::GetMarks(const Controls::IParamViewerConfig& axis) {
    const int count = axis.GetZoomedPositionsCount();
    const double zoom = axis.GetZoom();
    const int steps = count < 0 || count / zoom > kMostMarks ? kContinuousSteps : std::max(count - 1, 1);
    const double shift = (zoom - 1.0) * axis.GetOffset();
    const double first = std::max(std::ceil(shift / zoom * steps - 1e-9) - 1, 0.0);
    const double last = std::min<double>(std::floor((1.0 + shift) / zoom * steps + 1e-9) + 1, steps);
    std::vector<double> marks;
    for (double i = first; i <= last; ++i)
        marks.push_back(i / steps * zoom - shift);
    return marks;
}

}
