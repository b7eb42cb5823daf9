#pragma once

#include <memory>

#include "core/IThreadInvoker.h"
#include "core/ITimerProvider.h"

namespace Nexel::System {

/// Timers that tick on one thread and run their commands on another, the target. A slow target gets no backlog: a tick
/// that it has not run yet is not posted again, except after 16 skipped ones.
/// Timers are started and stopped, and the object is destroyed, on the target thread. Its owner first stops whatever
/// makes the underlying provider tick. Ticks that are still posted then do nothing.
class CTimerWithThreadSynchronization : public ITimerProvider {
public:
    /// Provider and target stay the caller's.
    CTimerWithThreadSynchronization(ITimerProvider* underlying, IThreadInvoker* target);
    ~CTimerWithThreadSynchronization() override;

    void StartTimer(int milliseconds, Core::ICommand* command) override;
    void StopTimer(Core::ICommand* command, bool destroy) override;

private:
    class CThreadSyncCommandAdapter;
    class CAdapters;
    class CPostedTick;

    ITimerProvider* m_underlying;
    IThreadInvoker* m_target;
    /// Posted ticks watch it to learn whether this object still exists.
    std::shared_ptr<CAdapters> m_adapters;
};

}
