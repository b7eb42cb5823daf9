#pragma once

#include "core/Command.h"
#include "gui/osx/NativeEvents.h"
#include "gui/osx/ObjectBase.h"
#include "gui/WidgetRoot.h"
#include "platform/appkit/TrackingArea.h"

namespace Nexel::GUI {

/// Ties a widget to a view whose class was made at run time, so that the view's messages come here. Derived classes make the view
/// (CWidget) or take over one that exists (CWidgetAdapter).
///
/// Handlers of a view's messages may destroy the widget.
class CWidgetBase : public TObjectBase<CWidgetRoot> {
public:
    ~CWidgetBase() override;

    bool HasFocus() const override { return m_hasFocus; }
    void InvalidateRect(const Core::C2DRectangle& rectangle) override;
    void Invalidate() override;
    bool CanBecomeKeyView() const override;
    void SetCanBecomeKeyView(bool can) override { m_canBecomeKeyView = can; }
    void SetAutoDisplay(bool automatic) override { m_autoDisplay = automatic; }

    void DestroySystemObject() override;
    bool IsInWidgetThread() { return GetThreadInvoker()->IsInvokerThread(); }

    /// True: a parent that changes its height leaves the view where the platform puts it.
    void SetShouldNotMoveWhileResize(bool shouldNot) { m_shouldNotMoveWhileResize = shouldNot; }
    bool ShouldNotMoveWhileResize() const { return m_shouldNotMoveWhileResize; }

protected:
    CWidgetBase();

    Foundation::Class* CreateNativeClass(Foundation::Class* baseClass, const char* role) override;
    virtual void AttachNotifications();
    virtual void DetachNotifications();
    /// Compares the view's frame with the last one, and tells.
    void CheckFrame();
    /// Forgets the view, which has no widget any more.
    void Unlink();
    /// The view may live on, since others retain it. A control ends here what is under way in it, and takes back the targets that it
    /// gave to it. Whoever overrides this calls `RemoveView` in the destructor.
    virtual void OnUnlink() {}
    /// Takes the view away without telling listeners.
    void RemoveView();

    // What the view was sent.

    virtual void OnNSEvent(Private::COSXNativeNSEvent& event) { DefaultProc(event); }
    /// The pointer has moved. `over`: it is on the view, and not on another one that covers it.
    virtual void OnTrackingEvent(const Private::COSXNativeNSEvent&, bool /*over*/) {}
    virtual void OnFrameChanged() {}
    /// The view is in a window now, for the first time or in another one.
    virtual void NotifyOpen(const IEvent&) {}
    virtual void OnHitTest(Private::COSXNativeHitTestEvent& event) { DefaultProc(event); }
    virtual void OnAcceptsFirstResponder(Private::COSXNativeBoolReturnEvent& event) { DefaultProc(event); }
    virtual void OnBecomeFirstResponder(Private::COSXNativeBoolReturnEvent& event) { DefaultProc(event); }
    virtual void OnResignFirstResponder(Private::COSXNativeBoolReturnEvent& event) { DefaultProc(event); }
    virtual void OnSetEnabled(Private::COSXNativeBoolEvent&) {}
    /// The view is being deallocated.
    virtual void OnNativeDestroy(INativeEvent& event);
    void OnSystemObjectDestroyed(INativeEvent& event) override;

    // When the frame was compared last.
    Core::C2DSize m_lastSize;
    Core::C2DPoint m_lastPosition;

private:
    struct SMethods;

    void Track(NativeObject* event);
    void ScheduleDisplay();
    void Display();

    /// Gets what the tracking area tells.
    Foundation::Ref<> m_areaTracker;
    Foundation::Ref<> m_trackingArea;
    bool m_hasFocus = false;
    bool m_canBecomeKeyView = false;
    bool m_shouldNotMoveWhileResize = false;
    bool m_autoDisplay = false;
    bool m_displayPending = false;
    Core::TCommand<CWidgetBase> m_onDisplay{this, &CWidgetBase::Display};
};

}
