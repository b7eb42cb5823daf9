#pragma once

#include <atomic>

#include "core/ICommand.h"
#include "core/IRefreshTime.h"
#include "core/ITimerProvider.h"
#include "core/Ownership.h"

namespace Nexel::System {

/// Makes many calls few: executing it only marks its command as due, and a timer then runs the command once.
/// Execute may come from any thread; the command runs on the timer provider's.
class CTimerCommandAdapter : public Core::ICommand, public virtual Core::IRefreshTime {
public:
    /// Refreshes every 50 ms until told otherwise. The provider stays the caller's.
    CTimerCommandAdapter(ITimerProvider* provider, Core::ICommand* command, bool owned);
    ~CTimerCommandAdapter() override;
    CTimerCommandAdapter(const CTimerCommandAdapter&) = delete;
    CTimerCommandAdapter& operator=(const CTimerCommandAdapter&) = delete;

    void Execute() override { m_pending = true; }

    void SetRefreshTime(int milliseconds) override;
    int GetRefreshTime() const override { return m_refreshTime; }

    /// A pause keeps what is due for afterwards.
    void SetPaused(bool paused) { m_active = !paused; }
    bool IsPaused() const { return !m_active; }

    virtual void Tick();

private:
    void StartTicks(int milliseconds);

    std::atomic<bool> m_pending{false};
    ITimerProvider* m_provider;
    Core::TOwnership<Core::ICommand> m_command;
    Core::ICommand* m_tick = nullptr;
    std::atomic<bool> m_active{true};
    int m_refreshTime = 50;
};

}
