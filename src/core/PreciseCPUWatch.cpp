#include "core/PreciseCPUWatch.h"

#include "core/Clock.h"

namespace Nexel::System {

void CPreciseCPUWatch::Start() {
    m_start = GetClock().GetTicks();
    m_running = true;
}

void CPreciseCPUWatch::Stop() {
    if (!m_running)
        return;
    m_stop = GetClock().GetTicks();
    m_running = false;
}

void CPreciseCPUWatch::Reset() {
    m_start = m_stop = 0;
    m_running = false;
}

std::uint64_t CPreciseCPUWatch::GetElapsedTicks() const {
    return (m_running ? GetClock().GetTicks() : m_stop) - m_start;
}

double CPreciseCPUWatch::GetElapsedTime() const {
    return GetElapsedTicks() / 1e6;
}

}
