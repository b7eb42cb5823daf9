#include "gui/OS.h"

#include "core/CharString.h"
#include "gui/IWindow.h"
#include "gui/osx/NativeView.h"
#include "gui/osx/NativeWindow.h"

namespace Nexel::GUI::OS {

using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::C2DVector;

namespace {

/// Asks the widget of a view when it has one, else the platform.
template <class ByWidget, class Otherwise>
auto AskView(NativeObject* view, ByWidget byWidget, Otherwise otherwise) {
    IWidget* widget = GetWidgetOfView(view);
    return widget ? byWidget(*widget) : otherwise();
}

template <class ByObject, class Otherwise>
auto AskWindow(NativeObject* window, ByObject byObject, Otherwise otherwise) {
    IWindow* object = GetWindowOfNativeWindow(window);
    return object ? byObject(*object) : otherwise();
}

}

void MoveView(NativeObject* view, const C2DVector& offset) {
    AskView(
        view, [&](IWidget& widget) { widget.Move(offset); }, [&] { OSX::MoveView(view, offset); });
}
void ShowView(NativeObject* view, bool show) {
    AskView(
        view, [&](IWidget& widget) { widget.Show(show); }, [&] { OSX::ShowView(view, show); });
}
void EnableView(NativeObject* view, bool enable) {
    AskView(
        view, [&](IWidget& widget) { widget.SetEnabled(enable); }, [&] { OSX::EnableView(view, enable); });
}
void SetViewSize(NativeObject* view, const C2DSize& size) {
    AskView(
        view, [&](IWidget& widget) { widget.SetSize(size); }, [&] { OSX::SetViewSize(view, size); });
}
void DestroyView(NativeObject* view) {
    AskView(
        view, [](IWidget& widget) { widget.DestroySystemObject(); }, [&] { OSX::RemoveView(view); });
}
void BringViewToFront(NativeObject* view) {
    AskView(
        view, [](IWidget& widget) { widget.BringToFront(); }, [&] { OSX::BringViewToFront(view); });
}
void PlaceViewAbove(NativeObject* view, NativeObject* sibling) {
    OSX::PlaceViewAbove(view, sibling);
}
void FocusView(NativeObject* view) {
    AskView(
        view, [](IWidget& widget) { widget.SetFocus(true); }, [&] { OSX::FocusView(view); });
}
void SetViewParent(NativeObject* view, NativeObject* parent) {
    IWidget* widget = GetWidgetOfView(view);
    IWidget* parentWidget = GetWidgetOfView(parent);
    widget&& parentWidget ? widget->SetParent(*parentWidget) : OSX::SetViewParent(view, parent);
}
void ScreenToView(NativeObject* view, C2DPoint& point) {
    OSX::ScreenToView(view, point);
}
void ViewToScreen(NativeObject* view, C2DPoint& point) {
    OSX::ViewToScreen(view, point);
}
bool IsViewVisible(NativeObject* view) {
    return AskView(
        view, [](IWidget& widget) { return widget.IsVisible(); }, [&] { return OSX::IsViewVisible(view); });
}
bool IsViewOpaque(NativeObject* view) {
    return AskView(
        view, [](IWidget& widget) { return !widget.IsTransparent(); }, [&] { return OSX::IsViewOpaque(view); });
}
C2DPoint GetViewNativePosition(NativeObject* view) {
    return AskView(
        view, [](IWidget& widget) { return widget.GetNativePosition(); }, [&] { return OSX::GetViewPosition(view); });
}
C2DPoint GetViewPosition(NativeObject* view) {
    return AskView(
        view, [](IWidget& widget) { return widget.GetPosition(); }, [&] { return OSX::GetViewPosition(view); });
}
C2DPoint GetViewScreenPosition(NativeObject* view) {
    return AskView(
        view, [](IWidget& widget) { return widget.GetScreenPosition(); }, [&] { return OSX::GetViewScreenPosition(view); });
}
C2DSize GetViewSize(NativeObject* view) {
    return AskView(
        view, [](IWidget& widget) { return widget.GetSize(); }, [&] { return OSX::GetViewSize(view); });
}
C2DSize GetViewClientSize(NativeObject* view) {
    return AskView(
        view, [](IWidget& widget) { return widget.GetClientSize(); }, [&] { return OSX::GetViewClientSize(view); });
}
C2DRectangle GetViewClientRect(NativeObject* view) {
    return AskView(
        view, [](IWidget& widget) { return widget.GetClientRect(); }, [&] { return OSX::GetViewClientRect(view); });
}
NativeObject* GetParentView(NativeObject* view) {
    return OSX::GetParentView(view);
}
NativeObject* GetViewWindow(NativeObject* view) {
    return AskView(
        view, [](IWidget& widget) { return widget.GetOwningWindow(); }, [&] { return OSX::GetViewWindow(view); });
}
bool HasKeyboardFocus(NativeObject* view) {
    return AskView(
        view, [](IWidget& widget) { return widget.HasFocus(); }, [&] { return OSX::HasKeyboardFocus(view); });
}
bool HitTestView(NativeObject* view, const C2DPoint& point) {
    return AskView(
        view, [&](IWidget& widget) { return widget.HitTest(point); }, [&] { return OSX::HitTestView(view, point); });
}

void SetWindowPosition(NativeObject* window, const C2DPoint& position) {
    AskWindow(
        window, [&](IWindow& object) { object.SetPosition(position); }, [&] { OSX::SetWindowPosition(window, position); });
}
void MoveWindow(NativeObject* window, const C2DVector& offset) {
    AskWindow(
        window, [&](IWindow& object) { object.Move(offset); }, [&] { OSX::MoveWindow(window, offset); });
}
void ShowWindow(NativeObject* window, bool show) {
    AskWindow(
        window, [&](IWindow& object) { object.Show(show); }, [&] { OSX::ShowWindow(window, show); });
}
void CloseWindow(NativeObject* window) {
    OSX::CloseWindow(window);
}
void SetWindowAlpha(NativeObject* window, float alpha) {
    AskWindow(
        window, [&](IWindow& object) { object.SetAlpha(alpha); }, [&] { OSX::SetWindowAlpha(window, alpha); });
}
bool IsWindowVisible(NativeObject* window) {
    return AskWindow(
        window, [](IWindow& object) { return object.IsVisible(); }, [&] { return OSX::IsWindowVisible(window); });
}
bool IsWindowOpaque(NativeObject* window) {
    return AskWindow(
        window, [](IWindow& object) { return !object.IsTransparent(); }, [&] { return OSX::IsWindowOpaque(window); });
}
C2DSize GetWindowSize(NativeObject* window) {
    return OSX::GetWindowSize(window);
}
C2DPoint GetWindowScreenPosition(NativeObject* window) {
    return OSX::GetWindowScreenPosition(window);
}
NativeObject* GetOwningWindow(NativeObject* window) {
    return AskWindow(
        window, [](IWindow& object) { return object.GetOwningWindow(); }, [&] { return OSX::GetOwningWindow(window); });
}
void SetOwningWindow(NativeObject* window, NativeObject* owner) {
    AskWindow(
        window, [&](IWindow& object) { object.SetOwnerWindow(owner); }, [&] { OSX::SetOwningWindow(window, owner); });
}
NativeObject* GetKeyWindow() {
    return OSX::GetKeyWindow();
}
void GetWindowTitle(NativeObject* window, Core::CCharString& title) {
    AskWindow(
        window, [&](IWindow& object) { title = object.GetTitle(); }, [&] { OSX::GetWindowTitle(window, title); });
}

}
