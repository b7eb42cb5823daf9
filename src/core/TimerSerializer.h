#pragma once

#include <list>

#include "core/Enable.h"
#include "core/EventProvider.h"
#include "core/ICommand.h"
#include "core/ITimerProvider.h"

namespace Nexel::System {

/// Runs many periodic commands on one timer of another provider. Periods are rounded up to whole 10 ms, and the one
/// timer runs at their greatest common divisor, so few different periods make it cheap.
/// Not locked: timers are started, stopped and switched on the provider's thread only; a command may do all that to
/// itself and to others. The owner stops the underlying timer (by disabling) before it destroys the object.
class CTimerSerializer : public Core::ICommand, public virtual ITimerProvider, public virtual Core::IEnable {
public:
    /// The provider stays the caller's. Enabled from the start.
    explicit CTimerSerializer(ITimerProvider* provider);

    /// A command that is started twice has two timers.
    void StartTimer(int milliseconds, Core::ICommand* command) override;
    void StopTimer(Core::ICommand* command, bool destroy) override;

    void SetEnabled(bool enabled) override;
    bool IsEnabled() const override { return m_enabled; }
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableChanged; }

    /// Lets every period begin anew.
    void ResetCounters();
    /// Moves all timers to another provider, or to none for now. Enabled afterwards in every case.
    void SetTimerProvider(ITimerProvider* provider);

    /// The tick of the underlying timer.
    void Execute() override;

private:
    struct SEntry {
        Core::ICommand* command;
        int elapsed;
        int period;
    };

    void SetSharedPeriod(int milliseconds);

    std::list<SEntry> m_entries;
    /// What the running tick visits next; the end when none runs.
    std::list<SEntry>::iterator m_cursor;
    int m_tickPeriod = 0;
    int m_sharedPeriod = -1;
    ITimerProvider* m_provider;
    bool m_enabled = true;
    mutable Core::CEventProvider m_enableChanged;
};

}
