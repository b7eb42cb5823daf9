#pragma once

#include "core/EventProvider.h"
#include "gui/Forward.h"
#include "platform/foundation/Object.h"

namespace Nexel::GUI {

/// Tells when a window is shown or hidden, whoever does it. Main thread.
class CShowHideNotifier {
public:
    CShowHideNotifier() = default;
    ~CShowHideNotifier() { SetWindow(nullptr); }
    CShowHideNotifier(const CShowHideNotifier&) = delete;
    CShowHideNotifier& operator=(const CShowHideNotifier&) = delete;

    /// None, or closing the window, ends it without an event.
    void SetWindow(NativeObject* window);
    Core::IEventProvider& GetEventProvider() const { return m_visibilityEvent; }
    /// Looks at once instead of after the next pass of the event loop.
    void Refresh();

private:
    static Foundation::Ref<> CreateTracker(CShowHideNotifier* notifier);

    Foundation::Ref<> m_tracker;
    NativeObject* m_window = nullptr;
    mutable Core::CEventProvider m_visibilityEvent;
    bool m_visible = false;
};

}
