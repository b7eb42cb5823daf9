#include "gui/osx/HostWindows.h"

#include "gui/OS.h"
#include "platform/appkit/HostWindow.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NativeClass.h"

namespace Nexel::GUI::OSX {

using AppKit::HostWindow;
using Foundation::Cast;
using Foundation::Ref;
using Foundation::Send;

NativeObject* GetCarbonWindowRef(NativeObject* window) {
    return Send<NativeObject*>(Cast<AppKit::Window>(window), "windowRef"_sel);
}

NativeObject* CreateCarbonChildWindow(NativeObject* view, const Core::C2DSize& size) {
    NativeObject* owner = OS::GetViewWindow(view);
    const auto* ownerRef = Cast<HostWindow>(GetCarbonWindowRef(owner));
    if (!ownerRef)
        return nullptr;
    const Ref<HostWindow> created = HostWindow::Create(ownerRef->GetWindowClass(), {0, 0, size.width, size.height});
    NativeObject* wrapper = Foundation::Class::Find("NSWindow")->CreateInstance();
    Send<NativeObject*>(wrapper, "initWithWindowRef:"_sel, created);
    Send(wrapper, "setReleasedWhenClosed:"_sel, false);
    Send(owner, "addChildWindow:ordered:"_sel, wrapper, int(AppKit::kAbove));
    created->Show(false);
    return wrapper;
}

void FitCarbonWindowToView(NativeObject* window, NativeObject* view) {
    auto* carbonWindow = Cast<HostWindow>(GetCarbonWindowRef(window));
    if (!carbonWindow)
        return;
    const Core::C2DSize size = OS::GetViewSize(view);
    carbonWindow->SetSize(size.width, size.height);
    Core::C2DPoint position;
    OS::ViewToScreen(view, position);
    carbonWindow->MoveTo(position.x, position.y, true);
}

}
