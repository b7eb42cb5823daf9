#include "gui/osx/ShowHideNotifier.h"

#include "gui/OS.h"
#include "gui/osx/RuntimeClass.h"
#include "platform/appkit/Window.h"
#include "platform/foundation/NotificationCenter.h"

namespace Nexel::GUI {

using Foundation::Class;
using Foundation::Ref;
using Foundation::Selector;

namespace {

constexpr const char* kNotifierVariable = "m_CShowHideNotifier_notifier";

CShowHideNotifier* GetNotifier(NativeObject* tracker) {
    return static_cast<CShowHideNotifier*>(Foundation::GetVariable(tracker, kNotifierVariable));
}

}

Ref<> CShowHideNotifier::CreateTracker(CShowHideNotifier* notifier) {
    static Class* const trackerClass = [] {
        Class* created = OSX::AllocateClass("CShowHideNotifier_ObjCShowHideTrackerClass");
        created->AddMethod(
            "CShowHideNotifier_OnUpdateNotification:"_sel,
            +[](NativeObject* self, Selector, NativeObject*) { GetNotifier(self)->Refresh(); });
        created->AddMethod(
            "CShowHideNotifier_OnWindowWillClose:"_sel,
            +[](NativeObject* self, Selector, NativeObject*) { GetNotifier(self)->SetWindow(nullptr); });
        OSX::AddPointerVariable(created, kNotifierVariable);
        OSX::RegisterClass(created);
        return created;
    }();
    Ref<> tracker = Ref<>::Adopt(trackerClass->CreateInstance());
    Foundation::SetVariable(tracker, kNotifierVariable, notifier);
    return tracker;
}

void CShowHideNotifier::SetWindow(NativeObject* window) {
    if (m_tracker)
        Foundation::RemoveObserver(m_tracker);
    m_tracker = nullptr;
    m_window = window;
    m_visible = OS::IsWindowVisible(window);
    if (!window)
        return;
    m_tracker = CreateTracker(this);
    Foundation::AddObserver(m_tracker, "CShowHideNotifier_OnUpdateNotification:"_sel, AppKit::kWindowDidUpdate, window);
    Foundation::AddObserver(m_tracker, "CShowHideNotifier_OnWindowWillClose:"_sel, AppKit::kWindowWillClose, window);
}

void CShowHideNotifier::Refresh() {
    const bool visible = OS::IsWindowVisible(m_window);
    if (visible == m_visible)
        return;
    m_visible = visible;
    m_visibilityEvent.Notify();
}

}
