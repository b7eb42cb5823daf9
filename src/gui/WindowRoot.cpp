#include "gui/WindowRoot.h"

#include <algorithm>
#include <cmath>

#include "gui/osx/NativeWindow.h"

namespace Nexel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;

CWindowRoot::~CWindowRoot() {
    m_deleteEvent.Notify();
}

void CWindowRoot::SetEnabled(bool enabled) {
    if (enabled == m_enabled)
        return;
    m_enabled = enabled;
    m_enableEvent.Notify();
}

C2DSize CWindowRoot::GetSize() const {
    if (m_window)
        m_size = OSX::GetWindowSize(m_window);
    return m_size;
}

void CWindowRoot::SetSize(const C2DSize& size) {
    if (m_window && OSX::GetWindowSize(m_window) != size)
        OSX::SetWindowSize(m_window, size);
    m_size = size;
}

NativeObject* CWindowRoot::GetOwningWindow() const {
    return OSX::GetOwningWindow(m_window);
}

void CWindowRoot::Show(bool show) {
    if (show == m_shown)
        return;
    m_shown = show;
    OSX::ShowWindow(m_window, show);
    m_showEvent.Notify();
}

bool CWindowRoot::IsVisible() const {
    return OSX::IsWindowVisible(m_window);
}

void CWindowRoot::SetPosition(const C2DPoint& position) {
    if (m_window && position != GetPosition())
        OSX::SetWindowPosition(m_window, position);
    m_position = position;
}

void CWindowRoot::Move(const Core::C2DVector& offset) {
    if (m_window)
        OSX::MoveWindow(m_window, offset);
    else
        m_position += offset;
}

C2DPoint CWindowRoot::GetPosition() const {
    if (m_window)
        m_position = OSX::GetWindowScreenPosition(m_window);
    return m_position;
}

void CWindowRoot::BringToFront() {
    OSX::BringWindowToFront(m_window);
}

bool CWindowRoot::IsTransparent() const {
    return !OSX::IsWindowOpaque(m_window);
}

void CWindowRoot::SetFocus(bool focus) {
    if (focus)
        OSX::MakeKeyWindow(m_window);
}

bool CWindowRoot::HasFocus() const {
    return OSX::IsKeyWindow(m_window);
}

void CWindowRoot::SetAlpha(float alpha) {
    if (std::isnan(alpha))
        return;
    alpha = std::clamp(alpha, 0.0f, 1.0f);
    if (alpha == m_alpha)
        return;
    m_alpha = alpha;
    OSX::SetWindowAlpha(m_window, alpha);
    m_alphaEvent.Notify();
}

void CWindowRoot::DestroySystemObject() {
    OSX::CloseWindow(m_window);
}

C2DSize CWindowRoot::GetClientSize() const {
    return OSX::GetWindowContentSize(m_window);
}

C2DRectangle CWindowRoot::GetClientRect() const {
    return OSX::GetWindowContentRect(m_window);
}

void CWindowRoot::ShowTopmost() {
    OSX::BringWindowToTopLevel(m_window);
}

void CWindowRoot::SetTitle(const char* title) {
    m_title = title;
    OSX::SetWindowTitle(m_window, title);
}

const char* CWindowRoot::GetTitle() const {
    if (m_window)
        OSX::GetWindowTitle(m_window, m_title);
    return m_title.GetString();
}

void CWindowRoot::FitToContent() {
    const IWidget* content = m_contentWidget.GetObject();
    if (!content || !m_window)
        return;
    const C2DSize contentSize = content->GetSize();
    const C2DSize frame = GetSize();
    const C2DSize inside = GetClientSize();
    SetSize({contentSize.width + frame.width - inside.width, contentSize.height + frame.height - inside.height});
}

}
