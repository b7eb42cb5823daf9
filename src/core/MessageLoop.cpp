#include "core/MessageLoop.h"

#include <algorithm>
#include <boost/unordered_map.hpp>
#include <cstdint>
#include <limits>
#include <utility>

#include "core/Clock.h"
#include "core/Command.h"
#include "core/MainThreadService.h"
#include "core/PreciseCPUWatch.h"

namespace Nexel::System {

/// The timers of a loop and those of them that are due.
class CMessageLoop::CTimerTable {
public:
    void Start(int milliseconds, Core::ICommand* command) {
        Core::CAutoLock hold(m_lock);
        std::shared_ptr<STimer>& timer = m_timers[command];
        if (timer)
            std::erase(m_due, timer);
        else
            timer = std::make_shared<STimer>(command);
        timer->period = std::max(milliseconds, 1) * std::int64_t(1'000'000);
        timer->watch.Start();
    }

    void Stop(Core::ICommand* command, bool onLoopThread) {
        std::shared_ptr<STimer> running = Remove(command);
        // A caller on the loop's thread is the command itself. Others wait outside the table's lock, since the command
        // may start and stop timers; and when it restarted its own meanwhile, that is stopped as well.
        while (running && !onLoopThread) {
            { Core::CAutoLock wait(running->execution); }
            running = Remove(command);
        }
    }

    /// Runs the first timer that is due; false when there is none.
    bool RunNextDue() {
        std::shared_ptr<STimer> timer;
        {
            Core::CAutoLock hold(m_lock);
            if (m_due.empty())
                return false;
            timer = std::move(m_due.front());
            m_due.pop_front();
            // Always free: others only lock it to wait for a run, after they have taken the timer out of the table.
            timer->execution.TryLock();
            timer->watch.Start();
            m_running = timer;
        }
        timer->command->Execute();
        {
            Core::CAutoLock hold(m_lock);
            m_running.reset();
        }
        timer->execution.Unlock();
        return true;
    }

    /// Finds the timers that have fallen due. Returns how long the loop may wait: -1 without limit.
    std::int64_t Schedule() {
        Core::CAutoLock hold(m_lock);
        if (m_timers.empty())
            return -1;
        std::int64_t earliest = std::numeric_limits<std::int64_t>::max();
        const auto firstNew = static_cast<std::ptrdiff_t>(m_due.size());
        for (const auto& [command, timer] : m_timers) {
            timer->remaining = timer->period - static_cast<std::int64_t>(timer->watch.GetElapsedTicks());
            earliest = std::min(earliest, timer->remaining);
            if (timer->remaining > 0)
                continue;
            // While it waits for its turn its time stands still, so that it doesn't fall due again.
            timer->watch.Reset();
            m_due.push_back(timer);
        }
        std::sort(m_due.begin() + firstNew, m_due.end(),
                  [](const auto& first, const auto& second) { return first->remaining < second->remaining; });
        return m_due.empty() ? earliest : 0;
    }

private:
    struct STimer {
        explicit STimer(Core::ICommand* timerCommand) : command(timerCommand) {}

        Core::ICommand* const command;
        std::int64_t period = 0;
        std::int64_t remaining = 0;
        CPreciseCPUWatch watch;
        /// Held while the command runs. The loop keeps the record alive until then, whoever stops the timer.
        CServingCriticalSection execution;
    };

    /// Returns the timer that runs the command at this moment. It may no longer be the one in the table, because a
    /// command that stops and starts itself gets a new one.
    std::shared_ptr<STimer> Remove(Core::ICommand* command) {
        Core::CAutoLock hold(m_lock);
        const auto found = m_timers.find(command);
        if (found != m_timers.end()) {
            std::erase(m_due, found->second);
            m_timers.erase(found);
        }
        return m_running && m_running->command == command ? m_running : nullptr;
    }

    /// Guards everything here.
    CCriticalSection m_lock;
    boost::unordered_map<Core::ICommand*, std::shared_ptr<STimer>> m_timers;
    std::deque<std::shared_ptr<STimer>> m_due;
    std::shared_ptr<STimer> m_running;
};

CMessageLoop::CMessageLoop()
    : m_timers(std::make_unique<CTimerTable>()),
      m_thread(new Core::TCommand<CMessageLoop>(this, &CMessageLoop::Run), true, false),
      m_timerSerializer(this) {}

CMessageLoop::~CMessageLoop() {
    Stop();
    for (const SInvocation& invocation : std::exchange(m_queue, {})) {
        if (invocation.owned)
            delete invocation.command;
        if (invocation.completed)
            invocation.completed->Set();
    }
}

bool CMessageLoop::Start() {
    if (IsInvokerThread()) {
        m_keepRunning = true;
        return true;
    }
    if (m_keepRunning)
        return true;
    // A loop that was told to stop may not have ended yet.
    m_ended.Wait(-1);
    m_thread.WaitForEnd(-1);

    m_keepRunning = true;
    m_started.Reset();
    if (m_thread.Start() != 0) {
        m_keepRunning = false;
        return false;
    }
    m_started.Wait(-1);
    return true;
}

void CMessageLoop::Stop() {
    PostStop();
    if (IsInvokerThread())
        return;
    CMainThreadService::WaitFor(m_ended);
    m_thread.WaitForEnd(-1);
}

void CMessageLoop::PostStop() {
    m_keepRunning = false;
    m_wake.Signal();
}

void CMessageLoop::RunOnCallingThread() {
    m_keepRunning = true;
    Run();
}

void CMessageLoop::Run() {
    m_loopThread = CThread::GetCurrentThreadHandle();
    m_ended.Reset();
    m_started.Set();
    while (m_keepRunning) {
        bool worked = true;
        while (worked && m_keepRunning) {
            worked = RunNextInvocation();
            if (m_keepRunning && m_timers->RunNextDue())
                worked = true;
        }
        if (m_keepRunning)
            GetClock().Wait(m_wake, m_timers->Schedule());
    }
    m_loopThread = 0;
    // The last thing, since whoever waits for it may destroy the loop.
    m_ended.Set();
}

bool CMessageLoop::RunNextInvocation() {
    SInvocation invocation;
    {
        Core::CAutoLock hold(m_queueLock);
        if (m_queue.empty())
            return false;
        invocation = m_queue.front();
        m_queue.pop_front();
    }
    invocation.command->Execute();
    // Before the caller goes on, because the command may refer to what is his.
    if (invocation.owned)
        delete invocation.command;
    if (invocation.completed)
        invocation.completed->Set();
    return true;
}

void CMessageLoop::Invoke(Core::ICommand* command, bool owned) {
    if (IsInvokerThread()) {
        command->Execute();
        if (owned)
            delete command;
        return;
    }
    CEvent completed(false);
    {
        Core::CAutoLock hold(m_queueLock);
        m_queue.push_front({command, owned, &completed});
    }
    m_wake.Signal();
    CMainThreadService::WaitFor(completed);
}

void CMessageLoop::InvokeAsync(Core::ICommand* command, bool owned) {
    {
        Core::CAutoLock hold(m_queueLock);
        m_queue.push_back({command, owned, nullptr});
    }
    m_wake.Signal();
}

bool CMessageLoop::IsInvokerThread() {
    return CThread::IsSameThread(m_loopThread, CThread::GetCurrentThreadHandle());
}

void CMessageLoop::StartTimer(int milliseconds, Core::ICommand* command) {
    m_timers->Start(milliseconds, command);
    m_wake.Signal();
}

void CMessageLoop::StopTimer(Core::ICommand* command, bool destroy) {
    if (!command)
        return;
    m_timers->Stop(command, IsInvokerThread());
    if (destroy)
        delete command;
}

}
