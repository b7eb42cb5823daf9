#include "gui/osx/WidgetBase.h"

#include <algorithm>

#include "gui/osx/NativeCursor.h"
#include "gui/osx/NativeView.h"
#include "platform/appkit/View.h"
#include "platform/foundation/NotificationCenter.h"

namespace Nexel::GUI {

using Core::C2DPoint;
using Core::C2DSize;
using Foundation::Class;
using Foundation::Point;
using Foundation::Ref;
using Foundation::Selector;
using Foundation::Send;
using Foundation::SendFrom;
using Private::CDummyEvent;
using Private::COSXNativeBoolEvent;
using Private::COSXNativeBoolReturnEvent;
using Private::COSXNativeEvent;
using Private::COSXNativeHitTestEvent;
using Private::COSXNativeNSEvent;

namespace {

constexpr const char* kTrackedWidgetVariable = "m_GUIWidgetBaseDataMember";
constexpr int kTrackingOptions = AppKit::kTrackEnteredAndExited | AppKit::kTrackMoved | AppKit::kTrackInActiveApplication |
                                 AppKit::kTrackVisibleRect | AppKit::kTrackDuringDrag;

}

/// The methods of our view classes. They find the view's widget, which may be gone.
struct CWidgetBase::SMethods {
    static CWidgetBase* GetWidget(NativeObject* view) { return static_cast<CWidgetBase*>(OSX::GetWidgetBaseOfView(view)); }
    static Class* GetBaseClass(NativeObject* view) { return OSX::GetPlatformClass(view, "CWidgetBase_OnFrameChanged:"_sel); }

    static void OnNSEvent(NativeObject* self, Selector selector, NativeObject* argument) {
        CWidgetBase* widget = GetWidget(self);
        if (!widget)
            return;
        const Ref<> keep(self);
        const Core::CLifeWatch life(widget->m_linkLife);
        COSXNativeNSEvent event(self, selector, argument);
        widget->OnNSEvent(event);
        if (!life.IsOver())
            widget->m_nativeEvent.Notify(event);
    }

    static NativeObject* HitTest(NativeObject* self, Selector selector, Point point) {
        CWidgetBase* widget = GetWidget(self);
        COSXNativeHitTestEvent event(self, selector, point);
        if (widget)
            widget->OnHitTest(event);
        return event.result;
    }

    static bool AcceptsFirstResponder(NativeObject* self, Selector selector) {
        COSXNativeBoolReturnEvent event(self, selector);
        if (CWidgetBase* widget = GetWidget(self))
            widget->OnAcceptsFirstResponder(event);
        return event.result;
    }
    static bool BecomeFirstResponder(NativeObject* self, Selector selector) {
        return ChangeFocus(self, selector, &CWidgetBase::OnBecomeFirstResponder, true);
    }
    static bool ResignFirstResponder(NativeObject* self, Selector selector) {
        return ChangeFocus(self, selector, &CWidgetBase::OnResignFirstResponder, false);
    }
    static bool ChangeFocus(NativeObject* self, Selector selector, void (CWidgetBase::*handler)(COSXNativeBoolReturnEvent&),
                            bool focus) {
        CWidgetBase* widget = GetWidget(self);
        if (!widget)
            return true;
        const Ref<> keep(self);
        const Core::CLifeWatch life(widget->m_linkLife);
        COSXNativeBoolReturnEvent event(self, selector);
        (widget->*handler)(event);
        if (event.result && !life.IsOver() && widget->m_hasFocus != focus) {
            widget->m_hasFocus = focus;
            widget->m_focusEvent.Notify();
        }
        return event.result;
    }
    static bool CanBecomeKeyView(NativeObject* self, Selector) {
        const CWidgetBase* widget = GetWidget(self);
        return !widget || widget->m_canBecomeKeyView;
    }

    static void Deallocate(NativeObject* self, Selector selector) {
        COSXNativeEvent event(self, selector);
        if (CWidgetBase* widget = GetWidget(self))
            widget->OnNativeDestroy(event);
        else
            event.CallDefault(GetBaseClass(self));
    }

    static void ChangeVisibility(NativeObject* self, Selector) {
        CWidgetBase* widget = GetWidget(self);
        const bool shown = !Send<bool>(self, "isHidden"_sel);
        if (!widget || shown == widget->m_shown)
            return;
        widget->m_shown = shown;
        widget->m_showEvent.Notify();
    }

    static void SetEnabled(NativeObject* self, Selector selector, bool enabled) {
        CWidgetBase* widget = GetWidget(self);
        if (!widget)
            return;
        const Ref<> keep(self);
        const Core::CLifeWatch life(widget->m_linkLife);
        COSXNativeBoolEvent event(self, selector, enabled);
        widget->DefaultProc(event);
        widget->OnSetEnabled(event);
        if (life.IsOver() || enabled == widget->m_enabled)
            return;
        widget->m_enabled = enabled;
        widget->m_enableEvent.Notify();
    }

    static void ChangeFrame(NativeObject* self, Selector, NativeObject*) {
        if (CWidgetBase* widget = GetWidget(self))
            widget->CheckFrame();
    }

    static void MoveToWindow(NativeObject* self, Selector selector) {
        CWidgetBase* widget = GetWidget(self);
        if (!widget)
            return;
        const Ref<> keep(self);
        const Core::CLifeWatch life(widget->m_linkLife);
        COSXNativeEvent event(self, selector);
        widget->DefaultProc(event);
        if (widget->m_trackingArea && widget->GetOwningWindow())
            widget->NotifyOpen(event);
        if (!life.IsOver())
            widget->m_windowChangeEvent.Notify();
    }

    static void SetShouldNotMove(NativeObject* self, Selector, bool shouldNot) {
        if (CWidgetBase* widget = GetWidget(self))
            widget->m_shouldNotMoveWhileResize = shouldNot;
    }
    static bool ShouldNotMove(NativeObject* self, Selector) {
        const CWidgetBase* widget = GetWidget(self);
        return !widget || widget->m_shouldNotMoveWhileResize;
    }

    static Ref<> CreateAreaTracker(CWidgetBase* widget) {
        static Class* const trackerClass = [] {
            Class* created = OSX::AllocateClass("CWidgetBase_ObjCAreaTrackerClass");
            const auto track = +[](NativeObject* self, Selector, NativeObject* event) {
                if (auto* tracked = static_cast<CWidgetBase*>(Foundation::GetVariable(self, kTrackedWidgetVariable)))
                    tracked->Track(event);
            };
            for (const Selector selector : {"mouseMoved:"_sel, "mouseEntered:"_sel, "mouseExited:"_sel, "cursorUpdate:"_sel})
                created->AddMethod(selector, track);
            OSX::AddPointerVariable(created, kTrackedWidgetVariable);
            OSX::RegisterClass(created);
            return created;
        }();
        Ref<> tracker = Ref<>::Adopt(trackerClass->CreateInstance());
        Foundation::SetVariable(tracker, kTrackedWidgetVariable, widget);
        return tracker;
    }
};

CWidgetBase::CWidgetBase() : m_areaTracker(SMethods::CreateAreaTracker(this)) {}

CWidgetBase::~CWidgetBase() {
    Foundation::SetVariable(m_areaTracker, kTrackedWidgetVariable, nullptr);
    RemoveView();
}

void CWidgetBase::RemoveView() {
    if (NativeObject* view = m_native) {
        Unlink();
        OSX::RemoveView(view);
    }
}

Class* CWidgetBase::CreateNativeClass(Class* baseClass, const char* role) {
    Class* created = OSX::AllocateClass(role, baseClass);
    if (!created)
        return nullptr;
    for (const Selector selector :
         {"mouseDown:"_sel, "mouseDragged:"_sel, "mouseUp:"_sel, "rightMouseDown:"_sel, "rightMouseDragged:"_sel, "rightMouseUp:"_sel,
          "otherMouseDown:"_sel, "otherMouseDragged:"_sel, "otherMouseUp:"_sel, "mouseCancelled:"_sel, "keyDown:"_sel, "keyUp:"_sel,
          "flagsChanged:"_sel, "scrollWheel:"_sel})
        created->AddMethod(selector, &SMethods::OnNSEvent);
    created->AddMethod("hitTest:"_sel, &SMethods::HitTest);
    created->AddMethod("acceptsFirstResponder"_sel, &SMethods::AcceptsFirstResponder);
    created->AddMethod("becomeFirstResponder"_sel, &SMethods::BecomeFirstResponder);
    created->AddMethod("resignFirstResponder"_sel, &SMethods::ResignFirstResponder);
    created->AddMethod("canBecomeKeyView"_sel, &SMethods::CanBecomeKeyView);
    created->AddMethod("dealloc"_sel, &SMethods::Deallocate);
    created->AddMethod("viewDidHide"_sel, &SMethods::ChangeVisibility);
    created->AddMethod("viewDidUnhide"_sel, &SMethods::ChangeVisibility);
    created->AddMethod("setEnabled:"_sel, &SMethods::SetEnabled);
    created->AddMethod("CWidgetBase_OnFrameChanged:"_sel, &SMethods::ChangeFrame);
    created->AddMethod("viewDidMoveToWindow"_sel, &SMethods::MoveToWindow);
    created->AddMethod("tvrExtSetShouldNotMoveWhileResize:"_sel, &SMethods::SetShouldNotMove);
    created->AddMethod("tvrExtShouldNotMoveWhileResize"_sel, &SMethods::ShouldNotMove);
    return created;
}

void CWidgetBase::AttachNotifications() {
    Foundation::AddObserver(m_native, "CWidgetBase_OnFrameChanged:"_sel, AppKit::kViewFrameDidChange, m_native);
    Send(m_native, "setPostsFrameChangedNotifications:"_sel, true);
    Ref<> area = Ref<>::Adopt(Class::Find("NSTrackingArea")->CreateInstance());
    Send<NativeObject*>(area, "initWithRect:options:owner:userInfo:"_sel, Send<Foundation::Rect>(m_native, "bounds"_sel),
                        kTrackingOptions, m_areaTracker, nullptr);
    Send(m_native, "addTrackingArea:"_sel, area);
    m_trackingArea = std::move(area);
}

void CWidgetBase::DetachNotifications() {
    if (!m_trackingArea)
        return;
    Foundation::RemoveObserver(m_native, AppKit::kViewFrameDidChange, m_native);
    Send(m_native, "removeTrackingArea:"_sel, m_trackingArea);
    m_trackingArea = nullptr;
}

void CWidgetBase::Unlink() {
    const Core::CLifeWatch life(m_linkLife);
    OnUnlink();
    if (life.IsOver())
        return;
    OSX::SetWidgetBaseOfView(m_native, nullptr);
    DetachNotifications();
    m_linkLife.Renew();
    m_native = nullptr;
    m_nativeBaseClass = nullptr;
    m_shouldNotMoveWhileResize = false;
    m_hasFocus = false;
}

void CWidgetBase::DestroySystemObject() {
    if (!m_native)
        return;
    const C2DPoint position = GetPosition();
    const Core::CLifeWatch life(m_life);
    OSX::RemoveView(m_native);
    // When nobody else retained the view, OnNativeDestroy has run already.
    if (!life.IsOver() && m_native) {
        CDummyEvent event;
        if (!NotifyDestroy(event))
            return;
        Unlink();
    }
    // Without its superview, the view had no position to speak of.
    if (!life.IsOver())
        CWidgetRoot::SetPosition(position);
}

void CWidgetBase::OnNativeDestroy(INativeEvent& event) {
    const Core::CLifeWatch life(m_life);
    Class* baseClass = m_nativeBaseClass;
    if (NotifyDestroy(event)) {
        DetachNotifications();
        m_nativeEvent.Notify(Private::CEvent(event));
    }
    if (!life.IsOver())
        Unlink();
    event.CallDefault(baseClass);
}

void CWidgetBase::OnSystemObjectDestroyed(INativeEvent& event) {
    TObjectBase::OnSystemObjectDestroyed(event);
    m_displayPending = false;
}

void CWidgetBase::InvalidateRect(const Core::C2DRectangle& rectangle) {
    OSX::InvalidateViewRect(m_native, rectangle);
    ScheduleDisplay();
}

void CWidgetBase::Invalidate() {
    OSX::InvalidateView(m_native);
    ScheduleDisplay();
}

void CWidgetBase::ScheduleDisplay() {
    if (!m_autoDisplay || m_displayPending || !m_native)
        return;
    m_displayPending = true;
    GetThreadInvoker()->InvokeAsync(&m_onDisplay, false);
}

void CWidgetBase::Display() {
    m_displayPending = false;
    Send(m_native, "displayIfNeeded"_sel);
}

bool CWidgetBase::CanBecomeKeyView() const {
    return Send<bool>(m_native, "canBecomeKeyView"_sel);
}

void CWidgetBase::CheckFrame() {
    const C2DSize size = GetSize();
    const C2DPoint position = GetPosition();
    const bool resized = size != m_lastSize;
    const bool moved = position != m_lastPosition;
    OSX::KeepSubviewsAtTop(m_native, static_cast<float>(std::max(size.height - 1, 0) - std::max(m_lastSize.height - 1, 0)));
    m_lastSize = size;
    m_lastPosition = position;

    const Core::CLifeWatch life(m_linkLife);
    OnFrameChanged();
    if (resized && !life.IsOver())
        m_sizeEvent.Notify();
    if (moved && !life.IsOver())
        m_moveEvent.Notify();
    if (!life.IsOver())
        m_nativeEvent.Notify(CDummyEvent());
}

void CWidgetBase::Track(NativeObject* object) {
    const Core::CLifeWatch life(m_linkLife);
    const Ref<> view(m_native);
    const COSXNativeNSEvent event(view, {}, object);
    bool over = Send<int>(object, "type"_sel) != AppKit::kMouseExited;
    if (over) {
        // Views under the pointer are told even where others cover them.
        NativeObject* top = view;
        while (NativeObject* above = Send<NativeObject*>(top, "superview"_sel))
            top = above;
        over = Send<NativeObject*>(top, "hitTest:"_sel, Send<Point>(object, "locationInWindow"_sel)) == view;
        if (!over && !m_mouseInside)
            return;
    }
    OnTrackingEvent(event, over);
    if (life.IsOver())
        return;
    if (over) {
        const ICursor* cursor = GetCursor();
        NativeObject* native = cursor ? cursor->GetNativeCursor() : nullptr;
        OSX::SetCursor(native ? native : Ref<>::Adopt(OSX::GetSystemCursor(ESystemCursor::Normal)).Get());
    }
    m_nativeEvent.Notify(event);
}

}
