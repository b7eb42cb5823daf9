#pragma once

#include "core/Geometry.h"
#include "gui/osx/MessageBox.h"
#include "gui/osx/NativeCursor.h"

/// What can be done with views and windows by their handles. The widget or window object that has one gets the call, so that it knows
/// and its events are raised; others' are changed directly. Main thread.
namespace Nexel::GUI::OS {

void MoveView(NativeObject* view, const Core::C2DVector& offset);
void ShowView(NativeObject* view, bool show);
void EnableView(NativeObject* view, bool enable);
void SetViewSize(NativeObject* view, const Core::C2DSize& size);
void DestroyView(NativeObject* view);
void BringViewToFront(NativeObject* view);
void PlaceViewAbove(NativeObject* view, NativeObject* sibling);
void FocusView(NativeObject* view);
void SetViewParent(NativeObject* view, NativeObject* parent);
void ScreenToView(NativeObject* view, Core::C2DPoint& point);
void ViewToScreen(NativeObject* view, Core::C2DPoint& point);
bool IsViewVisible(NativeObject* view);
bool IsViewOpaque(NativeObject* view);
Core::C2DPoint GetViewNativePosition(NativeObject* view);
Core::C2DPoint GetViewPosition(NativeObject* view);
Core::C2DPoint GetViewScreenPosition(NativeObject* view);
Core::C2DSize GetViewSize(NativeObject* view);
Core::C2DSize GetViewClientSize(NativeObject* view);
Core::C2DRectangle GetViewClientRect(NativeObject* view);
NativeObject* GetParentView(NativeObject* view);
NativeObject* GetViewWindow(NativeObject* view);
bool HasKeyboardFocus(NativeObject* view);
bool HitTestView(NativeObject* view, const Core::C2DPoint& point);

void SetWindowPosition(NativeObject* window, const Core::C2DPoint& position);
void MoveWindow(NativeObject* window, const Core::C2DVector& offset);
void ShowWindow(NativeObject* window, bool show);
void CloseWindow(NativeObject* window);
void SetWindowAlpha(NativeObject* window, float alpha);
bool IsWindowVisible(NativeObject* window);
bool IsWindowOpaque(NativeObject* window);
Core::C2DSize GetWindowSize(NativeObject* window);
Core::C2DPoint GetWindowScreenPosition(NativeObject* window);
NativeObject* GetOwningWindow(NativeObject* window);
void SetOwningWindow(NativeObject* window, NativeObject* owner);
NativeObject* GetKeyWindow();
void GetWindowTitle(NativeObject* window, Core::CCharString& title);
/// Where a window of this place and size should go to be seen: where it is.
inline Core::C2DPoint AdjustWindowPosition(const Core::C2DRectangle& rectangle) {
    return rectangle.position;
}

using OSX::CMessageBoxInfo;
using OSX::ShowErrorMessage;
using OSX::ShowInformationMessage;
using OSX::ShowMessageBox;
using OSX::ShowWarningMessage;

using OSX::ESystemColor;
using OSX::GetCurrentCursor;
using OSX::GetCursorPosition;
using OSX::GetSystemColor;
using OSX::GetSystemCursor;
using OSX::SetCursor;
/// None: the platform has no cursors in files.
inline NativeObject* LoadCursorFromFile(const char* /*path*/) {
    return nullptr;
}

}
