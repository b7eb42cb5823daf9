#pragma once

#include "core/CriticalSection.h"
#include "core/Event.h"

namespace Nexel::System {

/// What the main thread has to go on with while it waits for another one, which may itself need it: some hosted plug-ins can only be
/// made while it takes their calls.
class CMainThreadService {
public:
    /// `serve` runs again and again while the calling thread, the main one, waits; also from within itself. Called while the module
    /// is loaded, before there are other threads.
    static bool Set(void (*serve)());

    /// Waits until the event is set.
    static void WaitFor(CEvent& event);

private:
    friend class CServingCriticalSection;

    /// False when the caller can just wait: it is another thread, or there is nothing to serve.
    static bool IsNeeded();
};

/// A lock whose holder may need the main thread.
class CServingCriticalSection : public CCriticalSection {
public:
    void Lock() override;
};

}
