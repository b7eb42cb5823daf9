#include "core/TimerSerializer.h"

#include <algorithm>
#include <numeric>

namespace Nexel::System {

namespace {

constexpr int kResolution = 10;
constexpr int kLongestPeriod = 1'000'000'000;

int RoundUpPeriod(int milliseconds) {
    return (std::clamp(milliseconds, kResolution, kLongestPeriod) + kResolution - 1) / kResolution * kResolution;
}

}

CTimerSerializer::CTimerSerializer(ITimerProvider* provider) : m_cursor(m_entries.end()), m_provider(provider) {}

void CTimerSerializer::StartTimer(int milliseconds, Core::ICommand* command) {
    if (!command)
        return;
    const int period = RoundUpPeriod(milliseconds);
    // A running tick will still come to the new entry, which must not take the past period for its own.
    const int elapsed = m_cursor == m_entries.end() ? 0 : -m_tickPeriod;
    m_entries.push_back({command, elapsed, period});
    SetSharedPeriod(m_sharedPeriod == -1 ? period : std::gcd(m_sharedPeriod, period));
}

void CTimerSerializer::StopTimer(Core::ICommand* command, bool destroy) {
    if (!command)
        return;
    const auto found = std::find_if(m_entries.begin(), m_entries.end(),
                                    [command](const SEntry& entry) { return entry.command == command; });
    if (found != m_entries.end()) {
        if (m_cursor == found)
            ++m_cursor;
        m_entries.erase(found);
        if (m_entries.empty()) {
            m_sharedPeriod = -1;
            if (m_provider)
                m_provider->StopTimer(this, false);
        } else {
            int shared = 0;
            for (const SEntry& entry : m_entries)
                shared = std::gcd(shared, entry.period);
            SetSharedPeriod(shared);
        }
    }
    if (destroy)
        delete command;
}

void CTimerSerializer::SetSharedPeriod(int milliseconds) {
    if (milliseconds == m_sharedPeriod)
        return;
    m_sharedPeriod = milliseconds;
    if (m_enabled) {
        SetEnabled(false);
        SetEnabled(true);
    }
}

void CTimerSerializer::SetEnabled(bool enabled) {
    if (enabled == m_enabled)
        return;
    m_enabled = enabled;
    if (m_provider) {
        if (m_enabled && m_sharedPeriod != -1)
            m_provider->StartTimer(m_sharedPeriod, this);
        else
            m_provider->StopTimer(this, false);
    }
    m_enableChanged.Notify();
}

void CTimerSerializer::ResetCounters() {
    for (SEntry& entry : m_entries)
        entry.elapsed = 0;
}

void CTimerSerializer::SetTimerProvider(ITimerProvider* provider) {
    SetEnabled(false);
    m_provider = provider;
    SetEnabled(true);
}

void CTimerSerializer::Execute() {
    // Commands may change the shared period, but this is how much time has passed.
    m_tickPeriod = m_sharedPeriod;
    m_cursor = m_entries.begin();
    while (m_cursor != m_entries.end()) {
        SEntry& entry = *m_cursor++;
        entry.elapsed += m_tickPeriod;
        if (entry.elapsed < entry.period)
            continue;
        entry.elapsed = 0;
        entry.command->Execute();
        if (!m_enabled)
            m_cursor = m_entries.end();
    }
}

}
