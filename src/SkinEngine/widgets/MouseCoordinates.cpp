#include "SkinEngine/widgets/MouseCoordinates.h"

#include <algorithm>
#include <cstdlib>

#include "datamodel/IParamInfo.h"

namespace Nexel::DataModel::GUIWidgets {

namespace {

/// Where a pixel lies between the two ends of a length.
double GetShare(int pixel, int length) {
    return std::clamp(double(pixel) / std::max(length - 1, 1), 0.0, 1.0);
}

struct SPlace {
    double x;
    double y;
};

SPlace GetPlace(const GUI::ILightWidget& widget, const Core::C2DPoint& point) {
    return {GetShare(point.x, widget.GetSize().width), 1.0 - GetShare(point.y, widget.GetSize().height)};
}

/// Less than that is a click.
constexpr int kSmallestSelection = 3;

}

void CParamMouseCoordinates::Follow(const Core::C2DPoint& point) {
    const auto [x, y] = GetPlace(*this, point);
    const Core::CLifeWatch life = GetLifeWatch();
    GetViewer()[0].SetPosition(x);
    if (!life.IsOver())
        GetViewer()[1].SetPosition(y);
}

void CParamMouseCoordinates::Release() {
    GetPushedState().SetPushed(false);
    GetViewer()[0].EndCapture();
    GetViewer()[1].EndCapture();
}

void CParamMouseCoordinates::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    GetPushedState().SetPushed(true);
    GetViewer()[0].BeginCapture();
    GetViewer()[1].BeginCapture();
    Follow(event.GetPosition());
}

void CParamMouseCoordinates::OnLeftButtonUp(const GUI::IMouseEvent&) {
    Release();
}

void CParamMouseCoordinates::OnMouseMove(const GUI::IMouseEvent& event) {
    if (!event.IsAnyButtonDown())
        Release();
}

void CParamMouseCoordinates::OnMouseDrag(const GUI::IMouseEvent& event) {
    if (GetViewer()[0].IsCaptured())
        Follow(event.GetPosition());
}

CXYZoomSelector::CXYZoomSelector(ICaptureParam& x, ICaptureParam& y, ICaptureParam& xZoom, ICaptureParam& yZoom,
                                 ICaptureParam& xOffset, ICaptureParam& yOffset)
    : TStateWidget(x, y, xZoom, yZoom, xOffset, yOffset) {
    m_selection.SetHitTestEnabled(false);
    m_selection.Show(false);
    AddChild(&m_selection, false);
}

CXYZoomSelector::~CXYZoomSelector() {
    Release();
}

void CXYZoomSelector::Release() {
    m_selection.Show(false);
    GetPushedState().SetPushed(false);
    for (int i = kX; i <= kYOffset; ++i)
        GetViewer()[i].EndCapture();
}

void CXYZoomSelector::EditView(const std::function<void()>& edit) {
    constexpr EControl view[] = {kXZoom, kYZoom, kXOffset, kYOffset};
    const Core::CLifeWatch life = GetLifeWatch();
    for (const EControl control : view)
        GetViewer()[control].BeginCapture();
    edit();
    for (const EControl control : view)
        if (!life.IsOver())
            GetViewer()[control].EndCapture();
}

void CXYZoomSelector::Reset() {
    EditView([this, life = GetLifeWatch()] {
        for (const EControl control : {kXZoom, kYZoom, kXOffset, kYOffset})
            if (!life.IsOver())
                GetViewer()[control].SetToDefault();
    });
}

void CXYZoomSelector::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    if (IsResetKeyDown(m_resetModifierKey, event)) {
        Reset();
        return;
    }
    m_start = event.GetPosition();
    GetPushedState().SetPushed(true);
    GetViewer()[kX].BeginCapture();
    GetViewer()[kY].BeginCapture();
    OnMouseDrag(event);
}

void CXYZoomSelector::OnMouseDrag(const GUI::IMouseEvent& event) {
    if (!GetViewer()[kX].IsCaptured())
        return;
    const Core::C2DPoint end = event.GetPosition();
    const Core::C2DRectangle selection = Core::C2DRectangle(Core::C2DPoint(std::min(m_start.x, end.x), std::min(m_start.y, end.y)),
                                                            Core::C2DPoint(std::max(m_start.x, end.x), std::max(m_start.y, end.y)))
                                             .Intersection({{}, GetSize()});
    m_selection.SetPosition(selection.position);
    m_selection.SetSize(selection.size);
    m_selection.Show(true);

    const auto [x, y] = GetPlace(*this, end);
    const Core::CLifeWatch life = GetLifeWatch();
    GetViewer()[kX].SetPosition(x);
    if (!life.IsOver())
        GetViewer()[kY].SetPosition(y);
}

void CXYZoomSelector::OnMouseMove(const GUI::IMouseEvent& event) {
    if (!event.IsAnyButtonDown())
        Release();
}

void CXYZoomSelector::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    const bool selecting = GetViewer()[kX].IsCaptured();
    Release();
    const Core::C2DPoint end = event.GetPosition();
    if (!selecting || std::abs(end.x - m_start.x) < kSmallestSelection || std::abs(end.y - m_start.y) < kSmallestSelection)
        return;
    const auto [x1, y1] = GetPlace(*this, m_start);
    const auto [x2, y2] = GetPlace(*this, end);
    EditView([&, life = GetLifeWatch()] {
        ZoomAxis(kXZoom, kXOffset, std::min(x1, x2), std::max(x1, x2));
        if (!life.IsOver())
            ZoomAxis(kYZoom, kYOffset, std::min(y1, y2), std::max(y1, y2));
    });
}

void CXYZoomSelector::OnLeftDoubleClick(const GUI::IMouseEvent&) {
    Reset();
}

void CXYZoomSelector::ZoomAxis(EControl zoomControl, EControl offsetControl, double from, double to) {
    ICaptureParam& zoomParam = GetViewer()[zoomControl].GetParam();
    ICaptureParam& offsetParam = GetViewer()[offsetControl].GetParam();
    const double oldZoom = std::max(zoomParam.GetValue(), 1.0);
    const double shift = (oldZoom - 1.0) * offsetParam.GetValue();
    const double middle = ((from + to) / 2 + shift) / oldZoom;
    const double zoom = std::clamp(oldZoom / std::max(to - from, 1e-6), 1.0, std::max(zoomParam.GetInfo().GetMax(), 1.0));
    // The offset is the place that stays where it is while zooming: 0 keeps the window at the start, 1 at the end.
    const double start = std::clamp(middle - 0.5 / zoom, 0.0, 1.0 - 1.0 / zoom);
    const double offset = zoom > 1.0 ? start * zoom / (zoom - 1.0) : 0.0;

    const Core::CLifeWatch life = GetLifeWatch();
    for (const auto& [control, value] : {std::pair(zoomControl, zoom), std::pair(offsetControl, offset)}) {
        Controls::CParamControl& target = GetViewer()[control];
        if (target.IsEnabled())
            target.GetParam().SetValue(value);
        if (life.IsOver())
            return;
    }
}

}
