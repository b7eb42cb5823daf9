#pragma once

#include <atomic>
#include <deque>

#include "core/CriticalSection.h"
#include "core/ICommand.h"
#include "core/IRefreshTime.h"
#include "core/IThreadInvoker.h"
#include "core/ITimerProvider.h"
#include "core/Ownership.h"

namespace Nexel::System {

/// Collects what is posted and runs it in batches on the ticks of a timer. Invoke goes straight to the inner invoker.
/// Inactive at first: commands gather until Activate. The owner calls Deactivate before it destroys the object, which
/// leaves the timer provider alone.
class CThreadInvokerSerializer : public IThreadInvoker, public virtual Core::ICommand, public virtual Core::IRefreshTime {
public:
    /// Invoker and timers stay the caller's.
    CThreadInvokerSerializer(IThreadInvoker* inner, ITimerProvider* timers, int refreshMilliseconds);
    ~CThreadInvokerSerializer() override;

    void Invoke(Core::ICommand* command, bool owned) override;
    void InvokeAsync(Core::ICommand* command, bool owned) override;
    bool IsInvokerThread() override;

    void Activate();
    void Deactivate();
    /// Drops what was posted and has not run; owned commands are deleted. Waits for a running tick.
    void Clear();

    void SetRefreshTime(int milliseconds) override;
    int GetRefreshTime() const override { return m_refreshTime; }

    /// The tick: runs everything that is posted, also what comes in meanwhile.
    void Execute() override;
    /// The same between two ticks, for whoever is on the commands' thread.
    void RunPosted();

private:
    std::deque<Core::TOwnership<Core::ICommand>> m_queue;
    ITimerProvider* m_timers;
    IThreadInvoker* m_inner;
    CCriticalSection m_queueLock;
    CCriticalSection m_tickLock;
    int m_refreshTime;
    std::atomic<bool> m_active{false};
};

}
