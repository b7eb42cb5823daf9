#include "gui/WindowRoot.h"

namespace Nexel::GUI {

using Core::C2DRectangle;
using Core::C2DSize;

void CWindowRoot::SetFocus(bool focus) {
    if (focus)
        OSX::MakeKeyWindow(m_native);
}

void CWindowRoot::SetAlpha(float alpha) {
    if (!StoreAlpha(alpha))
        return;
    OSX::SetWindowAlpha(m_native, GetAlpha());
    m_alphaEvent.Notify();
}

void CWindowRoot::DestroySystemObject() {
    OSX::CloseWindow(m_native);
}

C2DSize CWindowRoot::GetClientSize() const {
    return OSX::GetWindowContentSize(m_native);
}

C2DRectangle CWindowRoot::GetClientRect() const {
    return OSX::GetWindowContentRect(m_native);
}

void CWindowRoot::ShowTopmost() {
    OSX::BringWindowToTopLevel(m_native);
}

void CWindowRoot::SetTitle(const char* title) {
    m_title = title;
    OSX::SetWindowTitle(m_native, title);
}

const char* CWindowRoot::GetTitle() const {
    if (m_native)
        OSX::GetWindowTitle(m_native, m_title);
    return m_title.GetString();
}

void CWindowRoot::FitToContent() {
    const IWidget* content = m_contentWidget.GetObject();
    if (!content || !m_native)
        return;
    const C2DSize contentSize = content->GetSize();
    const C2DSize frame = GetSize();
    const C2DSize inside = GetClientSize();
    SetSize({contentSize.width + frame.width - inside.width, contentSize.height + frame.height - inside.height});
}

}
