#pragma once

#include "core/Geometry.h"
#include "gui/Forward.h"

namespace Nexel::GUI::OSX {

// Windows of the platform, as NativeView.h has it for views.

void MoveWindow(NativeObject* window, const Core::C2DVector& offset);
/// The top left corner, on the screen.
void SetWindowPosition(NativeObject* window, const Core::C2DPoint& position);
Core::C2DPoint GetWindowScreenPosition(NativeObject* window);
/// The upper edge stays.
void SetWindowSize(NativeObject* window, const Core::C2DSize& size);
Core::C2DSize GetWindowSize(NativeObject* window);
/// Without the title bar.
Core::C2DSize GetWindowContentSize(NativeObject* window);
/// The same on the screen.
Core::C2DRectangle GetWindowContentRect(NativeObject* window);
void CenterWindow(NativeObject* window);

void ShowWindow(NativeObject* window, bool show);
bool IsWindowVisible(NativeObject* window);
void CloseWindow(NativeObject* window);
void BringWindowToFront(NativeObject* window);
/// Above all other windows, and there it stays.
void BringWindowToTopLevel(NativeObject* window);

void MakeKeyWindow(NativeObject* window);
bool IsKeyWindow(NativeObject* window);
NativeObject* GetKeyWindow();

void SetWindowAlpha(NativeObject* window, float alpha);
/// Whether nothing shines through all of the window.
bool IsWindowOpaque(NativeObject* window);
void SetWindowTitle(NativeObject* window, const char* title);
void GetWindowTitle(NativeObject* window, Core::CCharString& title);

/// The one that a window of ours has been told, or the one that it is a child of.
NativeObject* GetOwningWindow(NativeObject* window);
/// Makes it a child, which moves, hides and closes with its owner, above that one.
void SetOwningWindow(NativeObject* window, NativeObject* owner);
/// How far its lower left corner lies from the owner's.
Core::C2DPoint GetWindowPositionInOwner(NativeObject* window);

void ScreenToWindow(NativeObject* window, Core::C2DPoint& point);
void WindowToScreen(NativeObject* window, Core::C2DPoint& point);

/// The window object that has the window: one that made it or an adapter.
CWindowRoot* GetWindowBaseOfWindow(NativeObject* window);
void SetWindowBaseOfWindow(NativeObject* window, CWindowRoot* object);

}
