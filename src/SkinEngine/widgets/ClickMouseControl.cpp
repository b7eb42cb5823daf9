#include "SkinEngine/widgets/ClickMouseControl.h"

#include "gui/lightwidgets/ILightWidget.h"

namespace Nexel::DataModel::GUIWidgets {

CClickMouseControl::CClickMouseControl(const GUI::ILightWidget& widget, CPushableWidgetState& state, Action action)
    : m_widget(widget), m_state(state), m_action(std::move(action)) {}

CClickMouseControl::~CClickMouseControl() {
    Release();
}

bool CClickMouseControl::IsInside(const GUI::IMouseEvent& event) const {
    return Core::C2DRectangle({}, m_widget.GetSize()).Contains(event.GetPosition());
}

void CClickMouseControl::Release() {
    if (!m_held)
        return;
    m_held = false;
    m_state.SetPushed(m_staysPushed);
}

void CClickMouseControl::OnLeftButtonDown(const GUI::IMouseEvent& event) {
    m_held = true;
    m_state.SetPushed(true);
    if (m_onMouseDown)
        m_action(event);
}

void CClickMouseControl::OnLeftButtonUp(const GUI::IMouseEvent& event) {
    if (!m_held)
        return;
    Release();
    if (!m_onMouseDown && IsInside(event))
        m_action(event);
}

void CClickMouseControl::OnLeftDoubleClick(const GUI::IMouseEvent& event) {
    // The second press came without a word.
    if (IsInside(event))
        m_action(event);
}

void CClickMouseControl::OnMouseEnter(const GUI::IMouseEvent& event) {
    OnMouseMove(event);
}

void CClickMouseControl::OnMouseMove(const GUI::IMouseEvent& event) {
    if (!event.IsAnyButtonDown())
        Release();
}

void CClickMouseControl::OnMouseDrag(const GUI::IMouseEvent& event) {
    if (m_held)
        m_state.SetPushed(m_staysPushed || IsInside(event));
}

void CClickMouseControl::SetStaysPushed(bool stays) {
    m_staysPushed = stays;
    if (!m_held)
        m_state.SetPushed(stays);
}

}
