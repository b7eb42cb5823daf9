#pragma once

#include "core/Geometry.h"
#include "gui/Forward.h"

/// Windows as older plug-ins want them: without views, in pixels of the screen. They lie over a view of ours like a part of it. Follow
/// the view's window with a CShowHideNotifier, and call `FitCarbonWindowToView` whenever the view moves or the editor changes its
/// size.
namespace Nexel::GUI::OSX {

/// What such plug-ins know a window by; none for no window.
NativeObject* GetCarbonWindowRef(NativeObject* window);
/// A new hidden window over the view's one. The caller releases it.
NativeObject* CreateCarbonChildWindow(NativeObject* view, const Core::C2DSize& size);
void FitCarbonWindowToView(NativeObject* window, NativeObject* view);

}
