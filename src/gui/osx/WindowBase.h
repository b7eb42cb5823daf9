#pragma once

#include "gui/osx/NativeEvents.h"
#include "gui/osx/ObjectBase.h"
#include "gui/WindowRoot.h"

namespace Nexel::GUI {

/// Ties a window object to a native window whose class was made at run time, so that its messages come here. Derived classes make the
/// native window (CWindow) or take over one that exists (CWindowAdapter).
class CWindowBase : public TObjectBase<CWindowRoot> {
public:
    ~CWindowBase() override;

    IWidget* GetContentWidget() const override;
    void SetContentWidget(IWidget* widget, bool owned) override;
    void SetOwnerWindow(NativeObject* owner) override { SetOwner(owner, false); }

    void DestroySystemObject() override;

protected:
    Foundation::Class* CreateNativeClass(Foundation::Class* baseClass, const char* role) override;
    virtual void AttachNotifications();
    virtual void DetachNotifications();
    /// Forgets the native window, which has no window object any more.
    void Unlink();

    /// `child`: the window also moves and hides with its owner. Either way it closes with it, and stays in front of it.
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

private:
    struct SMethods;

    void ListenToContent();
    void StopListeningToContent();
    void OnContentDeleted();

    Core::TCommand<CWindowBase> m_onContentDeleted{this, &CWindowBase::OnContentDeleted};
    bool m_listensToContent = false;
    /// Whose closing closes this window, too; not retained.
    NativeObject* m_owner = nullptr;
};

}
