#include "audio/OutputDataSync.h"

#include <limits>

namespace Nexel::Audio::DSP {

namespace {
constexpr int LongestPeriod = std::numeric_limits<int>::max();
}

bool COutputDataSync::IsDue() const {
    return m_samplesCount >= m_period;
}

void COutputDataSync::Reset() {
    m_samplesCount = 0;
}

void COutputDataSync::SetRefreshRate(double rate) {
    m_refreshRate = rate;
    UpdatePeriod();
}

double COutputDataSync::GetRefreshRate() const {
    return m_refreshRate;
}

void COutputDataSync::SetSampleRate(double rate) {
    m_sampleRate = rate;
    UpdatePeriod();
    m_samplesCount = m_period;
}

void COutputDataSync::AddSamples(int count) {
    m_samplesCount = count > LongestPeriod - m_samplesCount ? LongestPeriod : m_samplesCount + count;
}

void COutputDataSync::UpdatePeriod() {
    // The refresh rate comes from a settings document and may be anything, down to not a number.
    const double period = m_sampleRate / m_refreshRate;
    if (!(m_refreshRate > 0.0 && m_refreshRate <= std::numeric_limits<double>::max() && period > 0.0))
        m_period = 0;
    else
        m_period = period < LongestPeriod ? static_cast<int>(period) : LongestPeriod;
}

}
