#include "gui/osx/WindowAdapter.h"

#include "gui/osx/NativeWindow.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/appkit/Window.h"

namespace Nexel::GUI {

namespace {

OSX::TAdapterMap<CWindowAdapter>& GetAdapters() {
    static OSX::TAdapterMap<CWindowAdapter> adapters;
    return adapters;
}

}

CWindowAdapter::CWindowAdapter(NativeObject* window) : m_originalClass(Foundation::GetClass(window)) {
    m_native = window;
    Foundation::SetClass(window, GetOrCreateNativeClass(m_originalClass, "GUIWindowAdapter"));
    GetAdapters().Add(window, this);
    BindToCurrentThread();
    AttachNotifications();
}

CWindowAdapter::~CWindowAdapter() {
    CWindowAdapter::Detach();
}

CWindowAdapter* CWindowAdapter::Find(NativeObject* window) {
    return GetAdapters().Find(window);
}

void CWindowAdapter::Release() {
    DetachNotifications();
    Foundation::SetClass(m_native, m_originalClass);
    GetAdapters().Remove(m_native);
}

void CWindowAdapter::Detach() {
    if (!m_native)
        return;
    Release();
    Unlink();
}

void CWindowAdapter::OnNativeDestroy(INativeEvent& event) {
    Release();
    CWindowBase::OnNativeDestroy(event);
    delete this;
}

IWindow* GetWindowOfNativeWindow(NativeObject* window) {
    return OSX::GetWindowBaseOfWindow(window);
}

IWindow* GetOrCreateWindowOfNSWindow(NativeObject* handle) {
    AppKit::Window* native = Foundation::Cast<AppKit::Window>(handle);
    if (!native)
        return nullptr;
    IWindow* window = GetWindowOfNativeWindow(native);
    return window ? window : new CWindowAdapter(native);
}

}
