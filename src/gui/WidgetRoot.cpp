#include "gui/WidgetRoot.h"

#include <algorithm>
#include <cmath>

#include "gui/osx/NativeView.h"
#include "gui/osx/WidgetIterator.h"

namespace Nexel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;

CWidgetRoot::~CWidgetRoot() {
    m_deleteEvent.Notify();
}

void CWidgetRoot::SetEnabled(bool enabled) {
    if (enabled == m_enabled)
        return;
    m_enabled = enabled;
    OSX::EnableView(m_view, enabled);
    m_enableEvent.Notify();
}

C2DSize CWidgetRoot::GetSize() const {
    if (m_view)
        m_size = OSX::GetViewSize(m_view);
    return m_size;
}

void CWidgetRoot::SetSize(const C2DSize& size) {
    m_size = size;
    if (m_view && OSX::GetViewSize(m_view) != size)
        OSX::SetViewSize(m_view, size);
}

NativeObject* CWidgetRoot::GetOwningWindow() const {
    return OSX::GetViewWindow(m_view);
}

void CWidgetRoot::Show(bool show) {
    if (show == m_shown)
        return;
    m_shown = show;
    OSX::ShowView(m_view, show);
    m_showEvent.Notify();
}

bool CWidgetRoot::IsVisible() const {
    return OSX::IsViewVisible(m_view);
}

void CWidgetRoot::SetPosition(const C2DPoint& position) {
    if (m_view && position != GetPosition())
        OSX::SetViewPosition(m_view, position);
    m_position = position;
}

void CWidgetRoot::Move(const Core::C2DVector& offset) {
    if (m_view)
        OSX::MoveView(m_view, offset);
    else
        m_position += offset;
}

C2DPoint CWidgetRoot::GetPosition() const {
    if (m_view)
        m_position = OSX::GetViewPosition(m_view);
    return m_position;
}

void CWidgetRoot::BringToFront() {
    OSX::BringViewToFront(m_view);
}

bool CWidgetRoot::IsTransparent() const {
    return !OSX::IsViewOpaque(m_view);
}

void CWidgetRoot::SetFocus(bool focus) {
    focus ? OSX::FocusView(m_view) : OSX::UnfocusView(m_view);
}

bool CWidgetRoot::HasFocus() const {
    return OSX::HasKeyboardFocus(m_view);
}

void CWidgetRoot::SetAlpha(float alpha) {
    if (std::isnan(alpha))
        return;
    alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (alpha == m_alpha)
        return;
    m_alpha = alpha;
    Invalidate();
    m_alphaEvent.Notify();
}

bool CWidgetRoot::HitTest(const C2DPoint& point) const {
    return OSX::HitTestView(m_view, point);
}

void CWidgetRoot::Invalidate() {
    if (m_view && IsVisible())
        InvalidateRect(GetClientRect());
}

void CWidgetRoot::SetCursor(const ICursor* cursor) {
    m_cursor.reset(cursor ? cursor->Clone() : nullptr);
}

void CWidgetRoot::DestroySystemObject() {
    OSX::RemoveView(m_view);
    m_view = nullptr;
}

C2DSize CWidgetRoot::GetClientSize() const {
    return m_view ? OSX::GetViewClientSize(m_view) : m_size;
}

C2DRectangle CWidgetRoot::GetClientRect() const {
    return m_view ? OSX::GetViewClientRect(m_view) : C2DRectangle({}, m_size);
}

IWidget* CWidgetRoot::GetParent() const {
    return GetOrCreateWidgetOfView(OSX::GetParentView(m_view));
}

void CWidgetRoot::SetParent(IWidget& parent) {
    OSX::SetViewParent(m_view, parent.GetNativeHandle());
}

Containers::IIterator<IWidget>* CWidgetRoot::GetChildren() {
    return new CWidgetIterator(*this);
}

void CWidgetRoot::PlaceAbove(IWidget& sibling) {
    OSX::PlaceViewAbove(m_view, sibling.GetNativeHandle());
}

C2DPoint CWidgetRoot::GetNativePosition() const {
    return m_view ? OSX::GetViewPosition(m_view) : GetScreenPosition();
}

C2DPoint CWidgetRoot::GetScreenPosition() const {
    return m_view ? OSX::GetViewScreenPosition(m_view) : m_position;
}

}
