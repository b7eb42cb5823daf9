#pragma once

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <deque>
#include <vector>

#include "core/Clock.h"
#include "core/IThreadInvoker.h"
#include "core/ITimerProvider.h"
#include "core/Ownership.h"

// Time and threads that tests drive by hand.

namespace Nexel::Tests {

/// Takes the place of the system's clock while it exists. A message loop that waits moves it on, so that a loop run by
/// RunOnCallingThread gets through its timers in no time.
class CManualClock : public System::IClock {
public:
    CManualClock() { System::SetClock(this); }
    ~CManualClock() override { System::SetClock(nullptr); }

    void Advance(double milliseconds) { m_ticks += static_cast<std::uint64_t>(milliseconds * 1e6); }
    double GetMilliseconds() const { return m_ticks / 1e6; }

    std::uint64_t GetTicks() override { return m_ticks; }
    void Wait(System::CWaitableEvent&, std::int64_t ticks) override { m_ticks += std::max<std::int64_t>(ticks, 0); }

private:
    /// A loop on another thread goes by it, too.
    std::atomic<std::uint64_t> m_ticks{0};
};

/// Timers that run inside Advance, one period after their start and then at every further period.
class CManualTimerProvider : public System::ITimerProvider {
public:
    void StartTimer(int milliseconds, Core::ICommand* command) override {
        Remove(command);
        m_timers.push_back({command, milliseconds, m_now + milliseconds});
    }
    void StopTimer(Core::ICommand* command, bool destroy) override {
        Remove(command);
        if (destroy)
            delete command;
    }

    void Advance(int milliseconds) {
        const int end = m_now + milliseconds;
        for (;;) {
            const auto next = std::min_element(m_timers.begin(), m_timers.end(),
                                               [](const STimer& a, const STimer& b) { return a.due < b.due; });
            if (next == m_timers.end() || next->due > end)
                break;
            m_now = next->due;
            next->due += std::max(next->period, 1);
            next->command->Execute();
        }
        m_now = end;
    }

    /// The periods of the running timers, in the order of their start.
    std::vector<int> GetPeriods() const {
        std::vector<int> periods;
        for (const STimer& timer : m_timers)
            periods.push_back(timer.period);
        return periods;
    }

private:
    struct STimer {
        Core::ICommand* command;
        int period;
        int due;
    };

    void Remove(Core::ICommand* command) {
        std::erase_if(m_timers, [command](const STimer& timer) { return timer.command == command; });
    }

    std::vector<STimer> m_timers;
    int m_now = 0;
};

/// A thread whose posted commands run when the test says so.
class CManualInvoker : public System::IThreadInvoker {
public:
    void Invoke(Core::ICommand* command, bool owned) override {
        Core::TOwnership<Core::ICommand> holder(command, owned);
        command->Execute();
    }
    void InvokeAsync(Core::ICommand* command, bool owned) override { m_posted.emplace_back(command, owned); }
    bool IsInvokerThread() override { return true; }

    std::size_t GetPostedCount() const { return m_posted.size(); }
    /// Also what is posted meanwhile.
    void RunPosted() {
        while (!m_posted.empty()) {
            Core::TOwnership<Core::ICommand> next = std::move(m_posted.front());
            m_posted.pop_front();
            next.GetObject()->Execute();
        }
    }

private:
    std::deque<Core::TOwnership<Core::ICommand>> m_posted;
};

}
