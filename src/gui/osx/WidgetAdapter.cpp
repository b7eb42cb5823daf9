#include "gui/osx/WidgetAdapter.h"

#include "gui/osx/NativeView.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/appkit/View.h"

namespace Nexel::GUI {

namespace {

OSX::TAdapterMap<CWidgetAdapter>& GetAdapters() {
    static OSX::TAdapterMap<CWidgetAdapter> adapters;
    return adapters;
}

}

CWidgetAdapter::CWidgetAdapter(NativeObject* view) : m_originalClass(Foundation::GetClass(view)) {
    m_native = view;
    SetCanBecomeKeyView(Foundation::Send<bool>(view, "canBecomeKeyView"_sel));
    Foundation::SetClass(view, GetOrCreateNativeClass(m_originalClass, "GUIWidgetAdapter"));
    GetAdapters().Add(view, this);
    BindToCurrentThread();
    AttachNotifications();
    m_lastSize = GetSize();
    m_lastPosition = GetPosition();
}

CWidgetAdapter::~CWidgetAdapter() {
    CWidgetAdapter::Detach();
}

CWidgetAdapter* CWidgetAdapter::Find(NativeObject* view) {
    return GetAdapters().Find(view);
}

void CWidgetAdapter::Release() {
    DetachNotifications();
    Foundation::SetClass(m_native, m_originalClass);
    GetAdapters().Remove(m_native);
}

void CWidgetAdapter::Detach() {
    if (!m_native)
        return;
    Release();
    Unlink();
}

void CWidgetAdapter::DestroySystemObject() {
    OSX::RemoveView(m_native);
}

void CWidgetAdapter::OnNativeDestroy(INativeEvent& event) {
    Release();
    CWidgetBase::OnNativeDestroy(event);
    delete this;
}

IWidget* GetWidgetOfView(NativeObject* view) {
    return OSX::GetWidgetBaseOfView(view);
}

IWidget* GetOrCreateWidgetOfView(NativeObject* handle) {
    AppKit::View* view = Foundation::Cast<AppKit::View>(handle);
    if (!view)
        return nullptr;
    IWidget* widget = GetWidgetOfView(view);
    return widget ? widget : new CWidgetAdapter(view);
}

}
