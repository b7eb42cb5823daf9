#pragma once

#include <atomic>
#include <deque>
#include <memory>

#include "core/CriticalSection.h"
#include "core/Event.h"
#include "core/IThreadInvoker.h"
#include "core/ITimerProvider.h"
#include "core/Thread.h"
#include "core/TimerSerializer.h"

namespace Nexel::System {

/// A thread that runs commands and timers, one at a time. Any thread may post commands and start and stop timers;
/// no lock is held while a posted command runs.
///
/// Invoke overtakes what InvokeAsync has posted. It needs a loop that is running and will not be stopped before it
/// gets to the command; a loop that is destroyed frees such callers without running their commands.
/// Timers run start to start: a 50 ms timer runs 20 times a second however long its command takes, up to 50 ms. A tick
/// that comes late is made up for by none. StopTimer waits for a running tick, so never call it while holding a lock
/// that the timer's command takes.
class CMessageLoop : public IThreadInvoker, public virtual ITimerProvider {
public:
    /// Nothing runs before Start.
    CMessageLoop();
    /// Stops the loop and waits for it. What is still posted is deleted unrun, when owned.
    ~CMessageLoop() override;

    /// Returns when the loop runs; false when the system gave no thread. A stopped loop can be started again and has
    /// kept its timers and what was posted.
    bool Start();
    /// Lets the running command finish and waits for the thread's end, unless called on that thread.
    void Stop();
    void PostStop();
    /// Is the loop on the calling thread, until somebody stops it.
    void RunOnCallingThread();

    void Invoke(Core::ICommand* command, bool owned) override;
    void InvokeAsync(Core::ICommand* command, bool owned) override;
    bool IsInvokerThread() override;

    /// Starting a command that has a timer restarts it with the new period.
    void StartTimer(int milliseconds, Core::ICommand* command) override;
    void StopTimer(Core::ICommand* command, bool destroy) override;

    /// Carries many periodic commands on one timer of this loop. For use on the loop's thread.
    CTimerSerializer& GetTimerSerializer() { return m_timerSerializer; }

private:
    class CTimerTable;

    struct SInvocation {
        Core::ICommand* command;
        bool owned;
        CEvent* completed;
    };

    void Run();
    bool RunNextInvocation();

    CCriticalSection m_queueLock;
    std::deque<SInvocation> m_queue;
    const std::unique_ptr<CTimerTable> m_timers;
    std::atomic<bool> m_keepRunning{false};
    std::atomic<CThread::Handle> m_loopThread{0};
    CWaitableEvent m_wake{false};
    CEvent m_started{false};
    CEvent m_ended{true};
    CCommandThread m_thread;
    CTimerSerializer m_timerSerializer;
};

}
