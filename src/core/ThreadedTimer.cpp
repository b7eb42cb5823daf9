#include "core/ThreadedTimer.h"

namespace Nexel::System {

CThreadedTimer::CThreadedTimer(IThreadInvoker* target, bool enabled)
    : m_timers(&m_loop, target), m_enabled(enabled && m_loop.Start()) {}

CThreadedTimer::~CThreadedTimer() {
    // Before the members go: the loop's timers run what the synchronisation owns.
    m_loop.Stop();
}

void CThreadedTimer::StartTimer(int milliseconds, Core::ICommand* command) {
    m_timers.StartTimer(milliseconds, command);
}

void CThreadedTimer::StopTimer(Core::ICommand* command, bool destroy) {
    m_timers.StopTimer(command, destroy);
}

void CThreadedTimer::SetEnabled(bool enabled) {
    if (enabled == m_enabled)
        return;
    if (enabled && !m_loop.Start())
        return;
    if (!enabled)
        m_loop.Stop();
    m_enabled = enabled;
    m_enableChanged.Notify();
}

}
