#include "gui/osx/NativeWindow.h"

#include <algorithm>

#include "core/CharString.h"
#include "gui/osx/NativeGeometry.h"
#include "gui/osx/RuntimeClass.h"
#include "gui/osx/WindowAdapter.h"
#include "platform/appkit/Application.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace Nexel::GUI::OSX {

using AppKit::Window;
using Core::C2DPoint;
using Core::C2DRectangle;
using Core::C2DSize;
using Core::C2DVector;
using Foundation::Cast;
using Foundation::Point;
using Foundation::Rect;
using Foundation::Send;
using OSXGUIUtils::CReference;

namespace {

constexpr int kScreenSaverLevelKey = 13;

Rect GetFrame(NativeObject* window) {
    return Send<Rect>(Cast<Window>(window), "frame"_sel);
}

Rect GetContentRect(NativeObject* window) {
    return Send<Rect>(Cast<Window>(window), "contentRectForFrameRect:"_sel, GetFrame(window));
}

}

void MoveWindow(NativeObject* window, const C2DVector& offset) {
    const Point origin = GetFrame(window).origin;
    Send(Cast<Window>(window), "setFrameOrigin:"_sel,
         Point{origin.x + static_cast<float>(offset.dx), origin.y - static_cast<float>(offset.dy)});
}

void SetWindowPosition(NativeObject* window, const C2DPoint& position) {
    const Rect frame = CReference::OfScreen().ToNative(C2DRectangle(position, GetWindowSize(window)));
    Send(Cast<Window>(window), "setFrameOrigin:"_sel, frame.origin);
}

C2DPoint GetWindowScreenPosition(NativeObject* window) {
    return Cast<Window>(window) ? CReference::OfScreen().FromNative(GetFrame(window)).position : C2DPoint();
}

void SetWindowSize(NativeObject* window, const C2DSize& size) {
    const Rect frame = GetFrame(window);
    const float height = static_cast<float>(size.height);
    const float y = frame.origin.y + std::max(frame.size.height - 1.0f, 0.0f) - std::max(height - 1.0f, 0.0f);
    Send(Cast<Window>(window), "setFrame:display:"_sel, Rect(frame.origin.x, y, static_cast<float>(size.width), height), true);
}

C2DSize GetWindowSize(NativeObject* window) {
    return OSXGUIUtils::SizeFromNative(GetFrame(window).size);
}

C2DSize GetWindowContentSize(NativeObject* window) {
    return OSXGUIUtils::SizeFromNative(GetContentRect(window).size);
}

C2DRectangle GetWindowContentRect(NativeObject* window) {
    return Cast<Window>(window) ? CReference::OfScreen().FromNative(GetContentRect(window)) : C2DRectangle();
}

void CenterWindow(NativeObject* window) {
    Send(Cast<Window>(window), "center"_sel);
}

void ShowWindow(NativeObject* window, bool show) {
    Send(Cast<Window>(window), show ? "orderFront:"_sel : "orderOut:"_sel, nullptr);
}

bool IsWindowVisible(NativeObject* window) {
    return Send<bool>(Cast<Window>(window), "isVisible"_sel);
}

void CloseWindow(NativeObject* handle) {
    const CAutoreleasePool pool;
    const Foundation::Ref<Window> window(Cast<Window>(handle));
    Send(Send<NativeObject*>(window, "parentWindow"_sel), "removeChildWindow:"_sel, window);
    Send(window.Get(), "close"_sel);
}

void BringWindowToFront(NativeObject* window) {
    Send(Cast<Window>(window), "makeKeyAndOrderFront:"_sel, nullptr);
}

void BringWindowToTopLevel(NativeObject* window) {
    Send(Cast<Window>(window), "setLevel:"_sel, AppKit::GetWindowLevel(kScreenSaverLevelKey));
    BringWindowToFront(window);
}

void MakeKeyWindow(NativeObject* window) {
    Send(Cast<Window>(window), "makeKeyWindow"_sel);
}

bool IsKeyWindow(NativeObject* window) {
    return Send<bool>(Cast<Window>(window), "isKeyWindow"_sel);
}

NativeObject* GetKeyWindow() {
    return Send<NativeObject*>(&AppKit::Application::Get(), "keyWindow"_sel);
}

void SetWindowAlpha(NativeObject* window, float alpha) {
    Send(Cast<Window>(window), "setAlphaValue:"_sel, alpha);
}

bool IsWindowOpaque(NativeObject* window) {
    return Send<float>(Cast<Window>(window), "alphaValue"_sel) == 1.0f;
}

void SetWindowTitle(NativeObject* window, const char* title) {
    Send(Cast<Window>(window), "setTitle:"_sel, Foundation::String::Create(title));
}

void GetWindowTitle(NativeObject* window, Core::CCharString& title) {
    const CAutoreleasePool pool;
    title = Foundation::GetText(Send<NativeObject*>(Cast<Window>(window), "title"_sel)).c_str();
}

NativeObject* GetOwningWindow(NativeObject* handle) {
    Window* window = Cast<Window>(handle);
    const bool ours = Foundation::RespondsTo(window, "CWindowBase_GetOwningWindow"_sel);
    return Send<NativeObject*>(window, ours ? "CWindowBase_GetOwningWindow"_sel : "parentWindow"_sel);
}

void SetOwningWindow(NativeObject* handle, NativeObject* newOwner) {
    Window* window = Cast<Window>(handle);
    Window* owner = Cast<Window>(newOwner);
    Send(Send<NativeObject*>(window, "parentWindow"_sel), "removeChildWindow:"_sel, window);
    if (!window || !owner)
        return;
    Send(owner, "addChildWindow:ordered:"_sel, window, int(AppKit::kAbove));
    const int level = Send<int>(owner, "level"_sel);
    if (Send<int>(window, "level"_sel) < level)
        Send(window, "setLevel:"_sel, level);
}

C2DPoint GetWindowPositionInOwner(NativeObject* window) {
    const Point origin = GetFrame(window).origin;
    const Point owner = GetFrame(GetOwningWindow(window)).origin;
    return {static_cast<int>(origin.x - owner.x), static_cast<int>(owner.y - origin.y)};
}

void ScreenToWindow(NativeObject* handle, C2DPoint& point) {
    if (Window* window = Cast<Window>(handle))
        point = CReference::OfWindow(window).FromNative(
            Send<Point>(window, "convertScreenToBase:"_sel, CReference::OfScreen().ToNative(point)));
}

void WindowToScreen(NativeObject* handle, C2DPoint& point) {
    if (Window* window = Cast<Window>(handle))
        point = CReference::OfScreen().FromNative(
            Send<Point>(window, "convertBaseToScreen:"_sel, CReference::OfWindow(window).ToNative(point)));
}

CWindowRoot* GetWindowBaseOfWindow(NativeObject* handle) {
    Window* window = Cast<Window>(handle);
    if (!window)
        return nullptr;
    if (void* object = Foundation::GetVariable(window, kWindowVariable))
        return static_cast<CWindowRoot*>(object);
    return CWindowAdapter::Find(window);
}

void SetWindowBaseOfWindow(NativeObject* window, CWindowRoot* object) {
    Foundation::SetVariable(Cast<Window>(window), kWindowVariable, object);
}

}
