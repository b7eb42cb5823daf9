#include "gui/osx/Window.h"

#include "gui/lightwidgets/ILightWidget.h"
#include "gui/osx/NativeGeometry.h"
#include "gui/osx/NativeView.h"
#include "gui/osx/NativeWindow.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/appkit/Window.h"

namespace Nexel::GUI {

using Core::C2DRectangle;
using Foundation::Class;
using Foundation::Rect;
using Foundation::Ref;
using Foundation::Send;

namespace {

constexpr int kBuffered = 2;
constexpr int kMiniaturizeButton = 1;
constexpr int kZoomButton = 2;

}

bool CWindow::Create(ILightWidget& parent) {
    IWidget* host = parent.GetHostWidget();
    if (!host)
        return false;
    Move(Core::C2DVector(parent.GetHostPosition()));
    return Create(*host);
}

bool CWindow::Create(IWidget& parent) {
    return CreateIn(parent.GetOwningWindow());
}

bool CWindow::Create(IWindow& parent) {
    return CreateIn(parent.GetNativeHandle());
}

Class* CWindow::CreateNativeClass(Class* baseClass, const char* role) {
    Class* created = CWindowBase::CreateNativeClass(baseClass, role);
    if (created)
        OSX::AddPointerVariable(created, OSX::kWindowVariable);
    return created;
}

bool CWindow::CreateNativeWindow(NativeObject* owner, Class* baseClass, const char* role, int style) {
    DestroySystemObject();
    const C2DRectangle rectangle(GetPosition(), GetSize());
    const Core::CCharString title(GetTitle());
    const Rect frame = OSXGUIUtils::CReference::OfScreen().ToNative(rectangle);
    const Rect content = Send<Rect>(baseClass, "contentRectForFrameRect:styleMask:"_sel, frame, style);

    // Its own reference goes when it closes.
    NativeObject* window = GetOrCreateNativeClass(baseClass, role)->CreateInstance();
    Send<NativeObject*>(window, "initWithContentRect:styleMask:backing:defer:"_sel, content, style, kBuffered, true);
    OSX::SetWindowBaseOfWindow(window, this);
    m_native = window;
    Send(window, "setAutorecalculatesKeyViewLoop:"_sel, true);
    BindToCurrentThread();
    AttachNotifications();
    Send(window, "setReleasedWhenClosed:"_sel, true);
    Send(window, "recalculateKeyViewLoop"_sel);
    if (IButton* button = m_defaultButtonManager.GetDefaultButton())
        m_defaultButtonManager.SetDefaultButton(button);
    SetOwner(owner, false);
    OSX::ShowWindow(window, IsShown());
    OSX::SetWindowTitle(window, title.GetString());
    OSX::SetWindowAlpha(window, GetAlpha());

    if (!GetEventsTarget()->OnCreate(Private::COSXOpenEvent(rectangle)))
        DestroySystemObject();
    return m_native != nullptr;
}

bool CWindow::CreateDialogWindow(NativeObject* owner) {
    return CreateNativeWindow(owner, Class::Find(AppKit::Window::kClassName), "CWindow", AppKit::kTitled | AppKit::kClosable);
}

bool CWindow::CreateToolPanel(NativeObject* owner) {
    return CreatePanelOfStyle(owner, AppKit::kTitled | AppKit::kClosable | AppKit::kUtility);
}

bool CWindow::CreatePanel(NativeObject* owner) {
    return CreatePanelOfStyle(owner, AppKit::kTitled | AppKit::kUtility);
}

bool CWindow::CreatePanelOfStyle(NativeObject* owner, int style) {
    if (!CreateNativeWindow(owner, Class::Find(AppKit::Panel::kClassName), "CWindow", style))
        return false;
    for (const int button : {kMiniaturizeButton, kZoomButton})
        Send(Send<NativeObject*>(m_native, "standardWindowButton:"_sel, button), "setHidden:"_sel, true);
    return true;
}

void CWindow::RunModal() {
    if (!m_native)
        return;
    const OSX::CAutoreleasePool pool;
    const Ref<> window(m_native);
    const Core::CLifeWatch life(m_life);
    m_inModal = true;
    Send<int>(&AppKit::Application::Get(), "runModalForWindow:"_sel, window);
    if (life.IsOver())
        return;
    m_inModal = false;
    if (m_native == window)
        DestroySystemObject();
}

void CWindow::OnWillClose() {
    // Its own run, which need not be the innermost one.
    if (m_inModal)
        Send(&AppKit::Application::Get(), "endSheet:returnCode:"_sel, m_native, int(AppKit::kModalStopped));
}

void CWindow::OnSystemObjectDestroyed(INativeEvent& event) {
    const Core::CLifeWatch life(m_life);
    GetEventsTarget()->OnDestroy(Private::CEvent(event));
    if (!life.IsOver())
        CWindowBase::OnSystemObjectDestroyed(event);
}

void CWindow::OnKeyEvent(Private::COSXNativeNSEvent& event) {
    const bool down = event.GetSelector() == "keyDown:"_sel;
    if (down && m_closeOnEscape && OSXGUIUtils::TranslateKeyCode(event.GetNSEvent()) == EKey::Escape) {
        DestroySystemObject();
        return;
    }
    bool& forwarding = down ? m_forwardingKeyDown : m_forwardingKeyUp;
    const Ref<> owner(GetOwningWindow());
    if (!owner || forwarding) {
        DefaultProc(event);
        return;
    }
    const Core::CLifeWatch life(m_life);
    forwarding = true;
    Send(owner.Get(), "sendEvent:"_sel, event.GetNSEvent());
    if (!life.IsOver())
        forwarding = false;
}

void ScreenToWidget(const IWidget& widget, Core::C2DPoint& point) {
    OSX::ScreenToView(widget.GetNativeHandle(), point);
}

void WidgetToScreen(const IWidget& widget, Core::C2DPoint& point) {
    OSX::ViewToScreen(widget.GetNativeHandle(), point);
}

void CenterWindow(IWindow& window) {
    OSX::CenterWindow(window.GetNativeHandle());
}

bool IsFrameworkView(NativeObject* view) {
    return GetWidgetOfView(view) != nullptr;
}

bool IsInKeyWindow(const IWidget& widget) {
    return OSX::IsKeyWindow(widget.GetOwningWindow());
}

}
