#include "gui/WidgetRoot.h"

#include "gui/osx/WidgetIterator.h"

namespace Nexel::GUI {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;

void CWidgetRoot::SetFocus(bool focus) {
    focus ? OSX::FocusView(m_native) : OSX::UnfocusView(m_native);
}

void CWidgetRoot::SetAlpha(float alpha) {
    if (!StoreAlpha(alpha))
        return;
    OSX::SetViewAlpha(m_native, GetAlpha());
    Invalidate();
    m_alphaEvent.Notify();
}

bool CWidgetRoot::HitTest(const C2DPoint& point) const {
    return OSX::HitTestView(m_native, point);
}

void CWidgetRoot::Invalidate() {
    if (m_native && IsVisible())
        InvalidateRect(GetClientRect());
}

void CWidgetRoot::DestroySystemObject() {
    OSX::RemoveView(m_native);
    m_native = nullptr;
}

C2DSize CWidgetRoot::GetClientSize() const {
    return m_native ? OSX::GetViewClientSize(m_native) : GetSize();
}

C2DRectangle CWidgetRoot::GetClientRect() const {
    return m_native ? OSX::GetViewClientRect(m_native) : C2DRectangle({}, GetSize());
}

IWidget* CWidgetRoot::GetParent() const {
    return GetOrCreateWidgetOfView(OSX::GetParentView(m_native));
}

void CWidgetRoot::SetParent(IWidget& parent) {
    OSX::SetViewParent(m_native, parent.GetNativeHandle());
}

Containers::IIterator<IWidget>* CWidgetRoot::GetChildren() {
    return new CWidgetIterator(*this);
}

void CWidgetRoot::PlaceAbove(IWidget& sibling) {
    OSX::PlaceViewAbove(m_native, sibling.GetNativeHandle());
}

C2DPoint CWidgetRoot::GetScreenPosition() const {
    return m_native ? OSX::GetViewScreenPosition(m_native) : GetPosition();
}

}
