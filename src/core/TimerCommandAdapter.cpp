#include "core/TimerCommandAdapter.h"

#include "core/Command.h"

namespace Nexel::System {

CTimerCommandAdapter::CTimerCommandAdapter(ITimerProvider* provider, Core::ICommand* command, bool owned)
    : m_provider(provider), m_command(command, owned) {
    StartTicks(m_refreshTime);
}

CTimerCommandAdapter::~CTimerCommandAdapter() {
    m_provider->StopTimer(m_tick, true);
}

void CTimerCommandAdapter::StartTicks(int milliseconds) {
    m_tick = new Core::TCommand<CTimerCommandAdapter>(this, &CTimerCommandAdapter::Tick);
    m_provider->StartTimer(milliseconds, m_tick);
}

void CTimerCommandAdapter::SetRefreshTime(int milliseconds) {
    m_provider->StopTimer(m_tick, true);
    m_refreshTime = milliseconds;
    StartTicks(milliseconds);
}

void CTimerCommandAdapter::Tick() {
    if (m_active && m_pending.exchange(false))
        m_command.GetObject()->Execute();
}

}
