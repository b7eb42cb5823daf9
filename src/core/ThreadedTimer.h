#pragma once

#include "core/Enable.h"
#include "core/EventProvider.h"
#include "core/MessageLoop.h"
#include "core/TimerWithThreadSynchronization.h"

namespace Nexel::System {

/// Timers with a thread of their own that run their commands on the target invoker's thread, where they are also
/// started and stopped. Disabled, it has no thread, keeps its timers and runs nothing.
class CThreadedTimer : public ITimerProvider, public virtual Core::IEnable {
public:
    CThreadedTimer(IThreadInvoker* target, bool enabled);
    ~CThreadedTimer() override;

    void StartTimer(int milliseconds, Core::ICommand* command) override;
    void StopTimer(Core::ICommand* command, bool destroy) override;

    void SetEnabled(bool enabled) override;
    bool IsEnabled() const override { return m_enabled; }
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableChanged; }

private:
    CMessageLoop m_loop;
    CTimerWithThreadSynchronization m_timers;
    bool m_enabled;
    mutable CMTEventProvider m_enableChanged;
};

}
