#include "core/Clock.h"

#include <atomic>
#include <ctime>

#include "core/Event.h"
#include "core/NeverDestroyed.h"

namespace Nexel::System {

namespace {

class CSystemClock : public IClock {
public:
    std::uint64_t GetTicks() override {
        timespec now;
        clock_gettime(CLOCK_MONOTONIC, &now);
        return now.tv_sec * std::uint64_t(1'000'000'000) + now.tv_nsec;
    }
    void Wait(CWaitableEvent& event, std::int64_t ticks) override { event.WaitNanoseconds(ticks); }
};

std::atomic<IClock*> s_replacement{nullptr};

}

IClock& GetClock() {
    // Never destroyed: threads may still ask for the time while the process ends.
    static Core::TNeverDestroyed<CSystemClock> system;
    IClock* replacement = s_replacement;
    return replacement ? *replacement : system.Get();
}

void SetClock(IClock* clock) {
    s_replacement = clock;
}

}
