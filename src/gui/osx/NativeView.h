#pragma once

#include "core/Geometry.h"
#include "gui/Forward.h"

/// What can be done with views and windows of the platform, whoever made them. Widgets and windows of ours go this way, too; everybody
/// else asks `GUI::OS` (gui/OS.h), which tells a view's widget. Main thread. Without a view nothing happens, and the answer is
/// neutral.
namespace Nexel::GUI::OSX {

void InvalidateViewRect(NativeObject* view, const Core::C2DRectangle& rectangle);
void InvalidateView(NativeObject* view);

void MoveView(NativeObject* view, const Core::C2DVector& offset);
/// A view that fills its window is always at (0, 0) and never moves.
void SetViewPosition(NativeObject* view, const Core::C2DPoint& position);
Core::C2DPoint GetViewPosition(NativeObject* view);
Core::C2DPoint GetViewScreenPosition(NativeObject* view);
/// Its upper edge stays, and so do the widgets in it, counted from there. A view that fills its window takes the window along.
void SetViewSize(NativeObject* view, const Core::C2DSize& size);
Core::C2DSize GetViewSize(NativeObject* view);
Core::C2DSize GetViewClientSize(NativeObject* view);
Core::C2DRectangle GetViewClientRect(NativeObject* view);

void ShowView(NativeObject* view, bool show);
/// True also for no view.
bool IsViewVisible(NativeObject* view);
/// Where the view knows what that means.
void EnableView(NativeObject* view, bool enable);
bool IsViewOpaque(NativeObject* view);
void SetViewAlpha(NativeObject* view, float alpha);
bool HitTestView(NativeObject* view, const Core::C2DPoint& point);

void RemoveView(NativeObject* view);
void BringViewToFront(NativeObject* view);
void PlaceViewAbove(NativeObject* view, NativeObject* sibling);
/// Keeps its position.
void SetViewParent(NativeObject* view, NativeObject* parent);
/// None for a view that fills its window.
NativeObject* GetParentView(NativeObject* view);
NativeObject* GetViewWindow(NativeObject* view);

/// Gives it the keyboard, and its window, too.
void FocusView(NativeObject* view);
void UnfocusView(NativeObject* view);
bool HasKeyboardFocus(NativeObject* view);

void ScreenToView(NativeObject* view, Core::C2DPoint& point);
void ViewToScreen(NativeObject* view, Core::C2DPoint& point);

/// The widget that has the view: one that made it or an adapter.
CWidgetRoot* GetWidgetBaseOfView(NativeObject* view);
void SetWidgetBaseOfView(NativeObject* view, CWidgetRoot* widget);

/// A superview that changes its height must not correct this view's place.
void SetShouldNotMoveWhileResize(NativeObject* view);
/// After a view that isn't flipped has grown by `growth` at the top: keeps what is in it where it was, as seen from there.
void KeepSubviewsAtTop(NativeObject* view, float growth);

}
