#include "gui/osx/NativeView.h"

#include <algorithm>

#include "gui/osx/NativeGeometry.h"
#include "gui/osx/NativeWindow.h"
#include "gui/osx/RuntimeClass.h"
#include "gui/osx/WidgetAdapter.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"
#include "platform/foundation/Values.h"

namespace Nexel::GUI::OSX {

using AppKit::View;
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

Rect GetFrame(View* view) {
    return Send<Rect>(view, "frame"_sel);
}

View* GetSuperview(View* view) {
    return Cast<View>(Send<NativeObject*>(view, "superview"_sel));
}

bool FillsWindow(View* view) {
    NativeObject* window = Send<NativeObject*>(view, "window"_sel);
    return window && Send<NativeObject*>(window, "contentView"_sel) == view;
}

void Redraw(View* view) {
    Send(view, "setNeedsDisplay:"_sel, true);
}

/// Views of other modules answer by a message; of those that don't know it, only widgets may be moved.
bool MayMoveWhileResize(View* view) {
    if (Foundation::RespondsTo(view, "tvrExtShouldNotMoveWhileResize"_sel))
        return !Send<bool>(view, "tvrExtShouldNotMoveWhileResize"_sel);
    return GetWidgetBaseOfView(view) != nullptr;
}

float GetGrowth(float from, float to) {
    return std::max(to - 1.0f, 0.0f) - std::max(from - 1.0f, 0.0f);
}

}

void InvalidateViewRect(NativeObject* handle, const C2DRectangle& rectangle) {
    if (View* view = Cast<View>(handle))
        Send(view, "setNeedsDisplayInRect:"_sel, CReference::OfView(view).ToNative(rectangle));
}

void InvalidateView(NativeObject* view) {
    Redraw(Cast<View>(view));
}

void MoveView(NativeObject* handle, const C2DVector& offset) {
    View* view = Cast<View>(handle);
    if (!view || offset == C2DVector())
        return;
    const Point origin = GetFrame(view).origin;
    const int dy = Send<bool>(GetSuperview(view), "isFlipped"_sel) ? offset.dy : -offset.dy;
    Send(view, "setFrameOrigin:"_sel, Point{origin.x + static_cast<float>(offset.dx), origin.y + static_cast<float>(dy)});
    Redraw(view);
}

void SetViewPosition(NativeObject* handle, const C2DPoint& position) {
    View* view = Cast<View>(handle);
    if (!view || FillsWindow(view))
        return;
    Send(view, "setFrame:"_sel, CReference::OfView(GetSuperview(view)).ToNative(C2DRectangle(position, GetViewSize(view))));
    Redraw(view);
}

C2DPoint GetViewPosition(NativeObject* handle) {
    View* view = Cast<View>(handle);
    if (!view || FillsWindow(view))
        return {};
    return CReference::OfView(GetSuperview(view)).FromNative(GetFrame(view)).position;
}

C2DPoint GetViewScreenPosition(NativeObject* view) {
    C2DPoint position;
    ViewToScreen(view, position);
    return position;
}

void SetViewSize(NativeObject* handle, const C2DSize& size) {
    View* view = Cast<View>(handle);
    if (!view)
        return;
    const bool fillsWindow = FillsWindow(view);
    const bool isWidget = GetWidgetBaseOfView(view) != nullptr;
    const Rect frame = GetFrame(view);
    const Rect target = CReference::OfView(GetSuperview(view)).ToNative(C2DRectangle(GetViewPosition(view), size));
    // Window objects may follow their content at once, so this must be known before.
    const C2DSize oldSize = GetViewSize(view);
    const C2DSize oldWindowSize = GetWindowSize(GetViewWindow(view));
    if (MayMoveWhileResize(view) && !fillsWindow)
        Send(view, "setFrame:"_sel, target);
    else
        Send(view, "setFrameSize:"_sel, target.size);
    // Widgets do this by themselves when their frame changes.
    if (!isWidget)
        KeepSubviewsAtTop(view, GetGrowth(frame.size.height, target.size.height));

    if (fillsWindow)
        SetWindowSize(GetViewWindow(view),
                      {oldWindowSize.width + size.width - oldSize.width, oldWindowSize.height + size.height - oldSize.height});
    Redraw(view);
}

void KeepSubviewsAtTop(NativeObject* handle, float growth) {
    View* view = Cast<View>(handle);
    if (!view || growth == 0.0f || Send<bool>(view, "isFlipped"_sel))
        return;
    const CAutoreleasePool pool;
    NativeObject* subviews = Send<NativeObject*>(view, "subviews"_sel);
    for (int i = 0; i < Send<int>(subviews, "count"_sel); ++i) {
        View* subview = Cast<View>(Send<NativeObject*>(subviews, "objectAtIndex:"_sel, i));
        if (!MayMoveWhileResize(subview))
            continue;
        const Point origin = GetFrame(subview).origin;
        Send(subview, "setFrameOrigin:"_sel, Point{origin.x, origin.y + growth});
        Redraw(subview);
    }
}

C2DSize GetViewSize(NativeObject* view) {
    return OSXGUIUtils::SizeFromNative(GetFrame(Cast<View>(view)).size);
}

C2DSize GetViewClientSize(NativeObject* view) {
    return GetViewSize(view);
}

C2DRectangle GetViewClientRect(NativeObject* view) {
    return {{}, GetViewSize(view)};
}

void ShowView(NativeObject* view, bool show) {
    Send(Cast<View>(view), "setHidden:"_sel, !show);
}

bool IsViewVisible(NativeObject* view) {
    return !Send<bool>(Cast<View>(view), "isHiddenOrHasHiddenAncestor"_sel);
}

void EnableView(NativeObject* handle, bool enable) {
    View* view = Cast<View>(handle);
    if (Foundation::RespondsTo(view, "setEnabled:"_sel))
        Send(view, "setEnabled:"_sel, enable);
}

bool IsViewOpaque(NativeObject* view) {
    return Send<bool>(Cast<View>(view), "isOpaque"_sel);
}

void SetViewAlpha(NativeObject* view, float alpha) {
    Send(Cast<View>(view), "setAlphaValue:"_sel, alpha);
}

bool HitTestView(NativeObject* handle, const C2DPoint& point) {
    View* view = Cast<View>(handle);
    const Point inSuperview = Send<Point>(view, "convertPoint:toView:"_sel, CReference::OfView(view).ToNative(point),
                                          static_cast<NativeObject*>(GetSuperview(view)));
    return Send<NativeObject*>(view, "hitTest:"_sel, inSuperview) != nullptr;
}

void RemoveView(NativeObject* view) {
    const CAutoreleasePool pool;
    Send(Cast<View>(view), "removeFromSuperview"_sel);
}

void BringViewToFront(NativeObject* view) {
    PlaceViewAbove(view, nullptr);
}

void PlaceViewAbove(NativeObject* handle, NativeObject* sibling) {
    if (View* view = Cast<View>(handle))
        Send(GetSuperview(view), "addSubview:positioned:relativeTo:"_sel, view, int(AppKit::kAbove),
             static_cast<NativeObject*>(Cast<View>(sibling)));
}

void SetViewParent(NativeObject* handle, NativeObject* newParent) {
    const Foundation::Ref<View> view(Cast<View>(handle));
    View* parent = Cast<View>(newParent);
    if (!view || !parent || GetSuperview(view) == parent)
        return;
    const C2DPoint position = GetViewPosition(view);
    Send(view.Get(), "removeFromSuperview"_sel);
    Send(parent, "addSubview:"_sel, view);
    SetViewPosition(view, position);
    Redraw(view);
    Redraw(parent);
}

NativeObject* GetParentView(NativeObject* handle) {
    View* view = Cast<View>(handle);
    return view && !FillsWindow(view) ? GetSuperview(view) : nullptr;
}

NativeObject* GetViewWindow(NativeObject* view) {
    return Send<NativeObject*>(Cast<View>(view), "window"_sel);
}

void FocusView(NativeObject* view) {
    NativeObject* window = GetViewWindow(view);
    Send<bool>(window, "makeFirstResponder:"_sel, view);
    Send(window, "makeKeyWindow"_sel);
}

void UnfocusView(NativeObject* view) {
    if (HasKeyboardFocus(view))
        Send<bool>(GetViewWindow(view), "makeFirstResponder:"_sel, nullptr);
}

bool HasKeyboardFocus(NativeObject* view) {
    NativeObject* window = GetViewWindow(view);
    return window && Send<NativeObject*>(window, "firstResponder"_sel) == view && IsKeyWindow(window);
}

void ScreenToView(NativeObject* handle, C2DPoint& point) {
    View* view = Cast<View>(handle);
    NativeObject* window = GetViewWindow(view);
    if (!window)
        return;
    const Point inWindow = Send<Point>(window, "convertScreenToBase:"_sel, CReference::OfScreen().ToNative(point));
    point = CReference::OfView(view).FromNative(Send<Point>(view, "convertPoint:fromView:"_sel, inWindow, nullptr));
}

void ViewToScreen(NativeObject* handle, C2DPoint& point) {
    View* view = Cast<View>(handle);
    NativeObject* window = GetViewWindow(view);
    if (!window)
        return;
    const Point inWindow = Send<Point>(view, "convertPoint:toView:"_sel, CReference::OfView(view).ToNative(point), nullptr);
    point = CReference::OfScreen().FromNative(Send<Point>(window, "convertBaseToScreen:"_sel, inWindow));
}

CWidgetRoot* GetWidgetBaseOfView(NativeObject* handle) {
    View* view = Cast<View>(handle);
    if (!view)
        return nullptr;
    if (void* widget = Foundation::GetVariable(view, kWidgetVariable))
        return static_cast<CWidgetRoot*>(widget);
    return CWidgetAdapter::Find(view);
}

void SetWidgetBaseOfView(NativeObject* view, CWidgetRoot* widget) {
    Foundation::SetVariable(Cast<View>(view), kWidgetVariable, widget);
}

void SetShouldNotMoveWhileResize(NativeObject* view) {
    if (Foundation::RespondsTo(view, "tvrExtSetShouldNotMoveWhileResize:"_sel))
        Send(view, "tvrExtSetShouldNotMoveWhileResize:"_sel, true);
}

}
