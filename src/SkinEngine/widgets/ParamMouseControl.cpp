#include "SkinEngine/widgets/ParamMouseControl.h"

#include <algorithm>

namespace Nexel::DataModel::GUIWidgets {

namespace {

constexpr int kKnobRange = 200;

}

bool IsResetKeyDown(int resetModifierKey, const GUI::IMouseEvent& event) {
    return resetModifierKey == kResetWithControl && event.IsModifierKeyDown(GUI::EModifierKey::Control);
}

int CParamMouseControl::SAxis::GetPixelRange() const {
    const int range = pixelRange > 0 ? pixelRange : getNaturalRange ? getNaturalRange() : 0;
    return range > 0 ? range : kKnobRange;
}

CParamMouseControl::~CParamMouseControl() {
    EndDrag();
}

template <class Use>
void CParamMouseControl::ForEachAxis(Use use) {
    SAxis* const axes[] = {m_horizontal, m_vertical, m_wheel};
    for (int i = 0; i < 3; ++i)
        if (axes[i] && std::find(axes, axes + i, axes[i]) == axes + i && !use(*axes[i]))
            return;
}

bool CParamMouseControl::IsDragging() const {
    // A control that was connected to another parameter has let the drag go.
    return (m_horizontal && m_horizontal->control->IsCaptured()) || (m_vertical && m_vertical->control->IsCaptured());
}

void CParamMouseControl::EndDrag() {
    m_state.SetPushed(false);
    const Core::CLifeWatch life(m_life);
    ForEachAxis([&](SAxis& axis) {
        axis.control->SetFineMode(false);
        axis.control->EndCapture();
        return !life.IsOver();
    });
}

void CParamMouseControl::Reset() {
    const Core::CLifeWatch life(m_life);
    // One after the other would be several gestures.
    for (void (Controls::CParamControl::*work)() :
         {&Controls::CParamControl::BeginCapture, &Controls::CParamControl::SetToDefault, &Controls::CParamControl::EndCapture}) {
        ForEachAxis([&](SAxis& axis) {
            if (axis.control->IsEnabled())
                (axis.control->*work)();
            return !life.IsOver();
        });
        if (life.IsOver())
            return;
    }
}

void CParamMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    if (IsResetKeyDown(m_resetModifierKey, event)) {
        Reset();
        return;
    }
    m_last = event.GetPosition();
    for (SAxis* axis : {m_horizontal, m_vertical}) {
        if (!axis || !axis->control->IsEnabled())
            continue;
        // It may end a glide of the control.
        axis->control->BeginCapture();
        axis->position = axis->control->GetPosition();
        m_state.SetPushed(true);
    }
}

void CParamMouseControl::OnLeftButtonUp(const GUI::IMouseEvent&) {
    EndDrag();
}

void CParamMouseControl::OnLeftDoubleClick(const GUI::IMouseEvent&) {
    if (m_onDoubleClick)
        m_onDoubleClick();
    else
        Reset();
}

// A modal loop, such as a menu's, may have kept the release to itself.

void CParamMouseControl::OnMouseEnter(const GUI::IMouseEvent& event) {
    OnMouseMove(event);
}

void CParamMouseControl::OnMouseMove(const GUI::IMouseEvent& event) {
    if (IsDragging() && !event.IsAnyButtonDown())
        EndDrag();
}

void CParamMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    if (!IsDragging())
        return;
    const Core::C2DPoint position = event.GetPosition();
    const int right = position.x - m_last.x;
    const int up = m_last.y - position.y;
    m_last = position;
    const bool fine = event.IsModifierKeyDown(GUI::EModifierKey::Shift);
    const Core::CLifeWatch life(m_life);
    for (const auto& [axis, pixels] : {std::pair(m_horizontal, right), std::pair(m_vertical, up)}) {
        if (!axis || pixels == 0 || !axis->control->IsCaptured())
            continue;
        axis->control->SetFineMode(fine);
        const double range = double(axis->GetPixelRange()) * (fine ? axis->control->GetFineRatio() : 1);
        axis->position = std::clamp(axis->position + pixels / range, 0.0, 1.0);
        axis->control->SetPosition(axis->position);
        if (life.IsOver())
            return;
    }
}

void CParamMouseControl::OnMouseWheel(const GUI::IMouseWheelEvent& event) {
    if (!m_wheel || event.GetDelta() == 0)
        return;
    const bool continuous = m_wheel->control->GetPositionsCount() < 0;
    Step(*m_wheel, event.GetDelta() * (continuous ? m_wheel->control->GetLargeStepFactor() : 1.0),
         event.IsModifierKeyDown(GUI::EModifierKey::Shift));
}

void CParamMouseControl::Step(SAxis& axis, double steps, bool fine) {
    Controls::CParamControl& control = *axis.control;
    if (!control.IsEnabled())
        return;
    const bool dragged = control.IsCaptured();
    const Core::CLifeWatch life(m_life);
    control.SetFineMode(fine);
    control.BeginCapture();
    const int count = control.GetZoomedPositionsCount();
    // On a continuous axis a step is a pixel of a drag.
    const double step = count > 1   ? control.GetZoom() / (count - 1)
                        : count < 0 ? 1.0 / (double(axis.GetPixelRange()) * (fine ? control.GetFineRatio() : 1))
                                    : 0.0;
    axis.position = std::clamp(control.GetPosition() + steps * step, 0.0, 1.0);
    control.SetPosition(axis.position);
    if (life.IsOver())
        return;
    control.SetFineMode(false);
    if (!dragged)
        control.EndCapture();
}

CParamMouseControl::SAxis* CParamMouseControl::FindKeyAxis(GUI::EKey key, double& steps) const {
    SAxis* const horizontal = m_horizontal ? m_horizontal : m_vertical;
    SAxis* const vertical = m_vertical ? m_vertical : m_horizontal;
    const double large = m_wheel ? m_wheel->control->GetLargeStepFactor() : 0.0;
    const struct {
        GUI::EKey key;
        SAxis* axis;
        double steps;
    } keys[] = {{GUI::EKey::Left, horizontal, -1.0}, {GUI::EKey::Right, horizontal, 1.0},    {GUI::EKey::Down, vertical, -1.0},
                {GUI::EKey::Up, vertical, 1.0},      {GUI::EKey::PageDown, m_wheel, -large}, {GUI::EKey::PageUp, m_wheel, large}};
    for (const auto& entry : keys) {
        if (entry.key != key)
            continue;
        steps = entry.steps;
        return entry.axis;
    }
    return nullptr;
}

bool CParamMouseControl::AcceptsKey(const GUI::IKeyEvent& event) {
    double steps;
    return FindKeyAxis(event.GetKeyCode(), steps) && !event.IsModifierKeyDown(GUI::EModifierKey::Alt) &&
           !event.IsModifierKeyDown(GUI::EModifierKey::Control);
}

void CParamMouseControl::OnKeyDown(const GUI::IKeyEvent& event) {
    double steps;
    if (SAxis* axis = FindKeyAxis(event.GetKeyCode(), steps))
        Step(*axis, steps, event.IsModifierKeyDown(GUI::EModifierKey::Shift));
}

void CParamMouseControl::OnFocusOut(const GUI::IEvent&) {
    EndDrag();
}

CParamKnobMouseControl::CParamKnobMouseControl(Controls::CParamControl& control, CPushableWidgetState& state,
                                               std::function<int()> getNaturalRange)
    : CParamMouseControl(state), m_axis{&control, std::move(getNaturalRange)} {
    m_wheel = &m_axis;
    SetHorizontal(false);
}

void CParamKnobMouseControl::SetHorizontal(bool horizontal) {
    m_horizontal = horizontal ? &m_axis : nullptr;
    m_vertical = horizontal ? nullptr : &m_axis;
}

CScratchPadMouseControl::CScratchPadMouseControl(Controls::CParamControl& x, Controls::CParamControl& y, Controls::CParamControl& z,
                                                 CPushableWidgetState& state, GetRange getWidth, GetRange getHeight)
    : CParamMouseControl(state), m_axes{{&x, std::move(getWidth)}, {&y, std::move(getHeight)}, {&z, {}}} {
    m_horizontal = &m_axes[0];
    m_vertical = &m_axes[1];
    m_wheel = &m_axes[2];
}

}
