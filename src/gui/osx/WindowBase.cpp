#include "gui/osx/WindowBase.h"

#include "gui/osx/NativeWindow.h"
#include "platform/appkit/View.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NotificationCenter.h"

namespace Nexel::GUI {

using Foundation::Cast;
using Foundation::Class;
using Foundation::Ref;
using Foundation::Selector;
using Foundation::Send;
using Private::CDummyEvent;
using Private::COSXNativeBoolReturnEvent;
using Private::COSXNativeEvent;
using Private::COSXNativeNSEvent;

/// The methods of our window classes. They find the native window's object, which may be gone.
struct CWindowBase::SMethods {
    static CWindowBase* GetWindow(NativeObject* window) { return static_cast<CWindowBase*>(OSX::GetWindowBaseOfWindow(window)); }
    static Class* GetBaseClass(NativeObject* window) { return OSX::GetPlatformClass(window, "CWindowBase_OnResized:"_sel); }

    static void OnKey(NativeObject* self, Selector selector, NativeObject* argument) {
        const Ref<> keep(self);
        CWindowBase* window = GetWindow(self);
        COSXNativeNSEvent event(self, selector, argument);
        if (window && event.GetNSEvent())
            window->OnKeyEvent(event);
    }

    static bool AcceptsFirstResponder(NativeObject* self, Selector selector) {
        COSXNativeBoolReturnEvent event(self, selector);
        if (CWindowBase* window = GetWindow(self))
            window->OnAcceptsFirstResponder(event);
        return event.result;
    }
    static bool CanBecomeKeyWindow(NativeObject* self, Selector selector) {
        COSXNativeBoolReturnEvent event(self, selector);
        if (CWindowBase* window = GetWindow(self))
            window->OnCanBecomeKeyWindow(event);
        return event.result;
    }
    static void ChangeKey(NativeObject* self, Selector selector) {
        COSXNativeEvent(self, selector).CallDefault(GetBaseClass(self));
        if (CWindowBase* window = GetWindow(self))
            window->m_focusEvent.Notify();
    }

    static bool ShouldClose(NativeObject* self, Selector selector, NativeObject* sender) {
        CWindowBase* window = GetWindow(self);
        if (!window)
            return true;
        Private::COSXNativeShouldCloseEvent event(self, selector, sender, true);
        window->DefaultProc(event);
        window->m_closeRequested = event.result;
        return event.result;
    }
    static void WillClose(NativeObject* self, Selector, NativeObject*) {
        CWindowBase* window = GetWindow(self);
        if (!window)
            return;
        window->OnWillClose();
        CDummyEvent event;
        window->OnNativeDestroy(event);
    }
    static void OwnerWillClose(NativeObject* self, Selector, NativeObject*) {
        if (CWindowBase* window = GetWindow(self))
            window->DestroySystemObject();
    }
    static void Deallocate(NativeObject* self, Selector selector) {
        COSXNativeEvent event(self, selector);
        if (CWindowBase* window = GetWindow(self))
            window->OnNativeDestroy(event);
        else
            event.CallDefault(GetBaseClass(self));
    }

    static void Resize(NativeObject* self, Selector, NativeObject*) { ChangeFrame(self, true); }
    static void Move(NativeObject* self, Selector, NativeObject*) { ChangeFrame(self, false); }
    static void ChangeFrame(NativeObject* self, bool resized) {
        const Ref<> keep(self);
        CWindowBase* window = GetWindow(self);
        if (!window)
            return;
        const Core::CLifeWatch life(window->m_linkLife);
        window->GetSize();
        window->GetPosition();
        resized ? window->OnResized() : window->OnMoved();
        if (!life.IsOver())
            window->m_frameChangeEvent.Notify();
        if (resized && !life.IsOver())
            window->m_sizeEvent.Notify();
        if (!life.IsOver())
            window->m_nativeEvent.Notify(CDummyEvent());
    }

    static NativeObject* GetOwningWindow(NativeObject* self, Selector) {
        const CWindowBase* window = GetWindow(self);
        return window ? window->GetOwner() : nullptr;
    }
};

CWindowBase::~CWindowBase() {
    if (NativeObject* window = m_native) {
        Unlink();
        OSX::CloseWindow(window);
    }
    StopListeningToContent();
}

Class* CWindowBase::CreateNativeClass(Class* baseClass, const char* role) {
    Class* created = OSX::AllocateClass(role, baseClass);
    if (!created)
        return nullptr;
    created->AddMethod("keyDown:"_sel, &SMethods::OnKey);
    created->AddMethod("keyUp:"_sel, &SMethods::OnKey);
    created->AddMethod("acceptsFirstResponder"_sel, &SMethods::AcceptsFirstResponder);
    created->AddMethod("canBecomeKeyWindow"_sel, &SMethods::CanBecomeKeyWindow);
    created->AddMethod("becomeKeyWindow"_sel, &SMethods::ChangeKey);
    created->AddMethod("resignKeyWindow"_sel, &SMethods::ChangeKey);
    created->AddMethod("windowShouldClose:"_sel, &SMethods::ShouldClose);
    created->AddMethod("CWindowBase_OnWillClose:"_sel, &SMethods::WillClose);
    created->AddMethod("CWindowBase_OnParentWillClose:"_sel, &SMethods::OwnerWillClose);
    created->AddMethod("dealloc"_sel, &SMethods::Deallocate);
    created->AddMethod("CWindowBase_OnResized:"_sel, &SMethods::Resize);
    created->AddMethod("CWindowBase_OnMoved:"_sel, &SMethods::Move);
    created->AddMethod("CWindowBase_GetOwningWindow"_sel, &SMethods::GetOwningWindow);
    return created;
}

void CWindowBase::AttachNotifications() {
    Foundation::AddObserver(m_native, "CWindowBase_OnResized:"_sel, AppKit::kWindowDidResize, m_native);
    Foundation::AddObserver(m_native, "CWindowBase_OnMoved:"_sel, AppKit::kWindowDidMove, m_native);
    Foundation::AddObserver(m_native, "CWindowBase_OnWillClose:"_sel, AppKit::kWindowWillClose, m_native);
}

void CWindowBase::DetachNotifications() {
    Foundation::RemoveObserver(m_native, nullptr, m_native);
    StopListeningToContent();
    SetOwner(nullptr, false);
}

void CWindowBase::Unlink() {
    DetachNotifications();
    OSX::SetWindowBaseOfWindow(m_native, nullptr);
    m_linkLife.Renew();
    m_native = nullptr;
    m_nativeBaseClass = nullptr;
}

void CWindowBase::DestroySystemObject() {
    if (!m_native)
        return;
    GetSize();
    GetPosition();
    const Core::CLifeWatch life(m_life);
    OSX::CloseWindow(m_native);
    // Usually the window has said that it closes, and OnNativeDestroy has run already.
    CDummyEvent event;
    if (!life.IsOver() && m_native && NotifyDestroy(event))
        Unlink();
}

void CWindowBase::OnNativeDestroy(INativeEvent& event) {
    const Core::CLifeWatch life(m_life);
    Class* baseClass = m_nativeBaseClass;
    if (std::exchange(m_closeRequested, false))
        m_closeEvent.Notify();
    // Whoever heard of it may have destroyed the native window in the meantime.
    if (!life.IsOver() && m_native && NotifyDestroy(event))
        m_nativeEvent.Notify(Private::CEvent(event));
    if (!life.IsOver() && m_native)
        Unlink();
    event.CallDefault(baseClass);
}

IWidget* CWindowBase::GetContentWidget() const {
    return GetOrCreateWidgetOfView(Send<NativeObject*>(m_native, "contentView"_sel));
}

void CWindowBase::ListenToContent() {
    m_contentWidget.GetObject()->GetSizeEvent().AddListener(m_onContentSize);
    m_contentWidget.GetObject()->GetDeleteEventProvider().AddListener(m_onContentDeleted);
    m_listensToContent = true;
}

void CWindowBase::StopListeningToContent() {
    if (!std::exchange(m_listensToContent, false))
        return;
    m_contentWidget.GetObject()->GetSizeEvent().RemoveListener(static_cast<const Core::ICommand*>(&m_onContentSize));
    m_contentWidget.GetObject()->GetDeleteEventProvider().RemoveListener(static_cast<const Core::ICommand*>(&m_onContentDeleted));
}

void CWindowBase::OnContentDeleted() {
    StopListeningToContent();
    // Somebody else deletes it already, whoever owned it.
    m_contentWidget.Set(m_contentWidget.GetObject(), false);
    m_contentWidget.Set(nullptr, false);
}

void CWindowBase::SetContentWidget(IWidget* widget, bool owned) {
    StopListeningToContent();
    m_contentWidget.Set(widget, owned);
    if (!widget)
        return;
    AppKit::View* view = Cast<AppKit::View>(widget->GetNativeHandle());
    if (m_native && view) {
        const Foundation::Size size = Send<Foundation::Rect>(view, "frame"_sel).size;
        Send(m_native, "setContentView:"_sel, view);
        Send(m_native, "setContentSize:"_sel, size);
    }
    ListenToContent();
}

void CWindowBase::SetOwner(NativeObject* newOwner, bool child) {
    if (m_owner && m_native)
        Foundation::RemoveObserver(m_native, AppKit::kWindowWillClose, m_owner);
    m_owner = nullptr;
    Send(m_native, "setOwnerWindow:"_sel, nullptr);
    Send(Send<NativeObject*>(m_native, "parentWindow"_sel), "removeChildWindow:"_sel, m_native);
    AppKit::Window* owner = Cast<AppKit::Window>(newOwner);
    if (!owner || !m_native)
        return;
    if (child) {
        Send(owner, "addChildWindow:ordered:"_sel, m_native, int(AppKit::kAbove));
    } else {
        m_owner = owner;
        Send(m_native, "setOwnerWindow:"_sel, owner);
        Foundation::AddObserver(m_native, "CWindowBase_OnParentWillClose:"_sel, AppKit::kWindowWillClose, owner);
    }
    const int level = Send<int>(owner, "level"_sel);
    if (Send<int>(m_native, "level"_sel) < level)
        Send(m_native, "setLevel:"_sel, level);
}

NativeObject* CWindowBase::GetOwner() const {
    return m_owner ? m_owner : Send<NativeObject*>(m_native, "parentWindow"_sel);
}

}
