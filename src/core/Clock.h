#pragma once

#include <cstdint>

namespace Nexel::System {

class CWaitableEvent;

/// The time that stopwatches and message loops go by. Tests put their own clock in place of the system's, so that
/// hours pass in no time.
class IClock {
public:
    /// Nanoseconds since some moment; never goes back.
    virtual std::uint64_t GetTicks() = 0;
    /// Waits for the event, but no longer than that many nanoseconds; a negative time means without limit.
    virtual void Wait(CWaitableEvent& event, std::int64_t ticks) = 0;
    virtual ~IClock() = default;
};

IClock& GetClock();
/// The clock stays the caller's; null brings the system's back. Only while no message loop runs.
void SetClock(IClock* clock);

}
