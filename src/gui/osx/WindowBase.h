#pragma once

#include "gui/osx/NativeEvents.h"
#include "gui/osx/ThreadInvoker.h"
#include "gui/osx/TimerProvider.h"
#include "gui/WindowRoot.h"

namespace Nexel::GUI {

/// Ties a window object to a native window whose class was made at run time, so that its messages come here. Derived classes make the
/// native window (CWindow) or take over one that exists (CWindowAdapter).
class CWindowBase : public CWindowRoot {
public:
    ~CWindowBase() override;

    IWidget* GetContentWidget() const override;
    void SetContentWidget(IWidget* widget, bool owned) override;
    void SetOwnerWindow(NativeObject* owner) override { SetOwner(owner, false); }

    void DestroySystemObject() override;
    System::ITimerProvider* GetTimerProvider() override { return &m_timerProvider; }
    System::IThreadInvoker* GetThreadInvoker() override { return &m_threadInvoker; }
    void DefaultProc(INativeEvent& event) override;

protected:
    CWindowBase();

    /// A new class for windows, not registered yet. Derived classes add methods to it.
    virtual Foundation::Class* CreateNativeClass(Foundation::Class* baseClass, const char* role);
    /// The class for this role, made when it is first needed. Remembers the base class for what isn't handled here.
    Foundation::Class* GetOrCreateNativeClass(Foundation::Class* baseClass, const char* role);
    virtual void BindToCurrentThread();
    virtual void AttachNotifications();
    virtual void DetachNotifications();
    /// Forgets the native window, which has no window object any more.
    void Unlink();

    /// `child`: the window also moves and hides with its owner. Either way it closes with it, and lies no lower.
    virtual void SetOwner(NativeObject* owner, bool child);
    virtual NativeObject* GetOwner() const;

    // What the native window was sent.

    virtual void OnKeyEvent(Private::COSXNativeNSEvent& event) { DefaultProc(event); }
    virtual void OnResized() {}
    virtual void OnMoved() {}
    virtual void OnAcceptsFirstResponder(Private::COSXNativeBoolReturnEvent& event) { DefaultProc(event); }
    virtual void OnCanBecomeKeyWindow(Private::COSXNativeBoolReturnEvent& event) { DefaultProc(event); }
    virtual void OnWillClose() {}
    /// The native window closes or is being deallocated.
    virtual void OnNativeDestroy(INativeEvent& event);
    virtual void OnSystemObjectDestroyed(INativeEvent& event);

    /// What the native window's class was derived from.
    Foundation::Class* m_nativeBaseClass = nullptr;

private:
    struct SMethods;

    void ListenToContent();
    void StopListeningToContent();
    void OnContentDeleted();

    COSXTimerProvider m_timerProvider;
    COSXThreadInvoker m_threadInvoker;
    Core::TCommand<CWindowBase> m_onContentDeleted{this, &CWindowBase::OnContentDeleted};
    bool m_listensToContent = false;
    /// Whose closing closes this window, too; not retained.
    NativeObject* m_owner = nullptr;
};

}
