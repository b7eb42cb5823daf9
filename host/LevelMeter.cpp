#include "host/LevelMeter.h"

#include <algorithm>
#include <cmath>

#include "host/Format.h"

namespace Host {

void LevelMeter::Add(const float* const* channels, int32_t channelCount, int32_t frames) {
    for (int32_t channel = 0; channel < channelCount; ++channel) {
        for (int32_t i = 0; i < frames; ++i) {
            const double sample = channels[channel][i];
            m_peak = std::max(m_peak, std::abs(sample));
            m_energy += sample * sample;
        }
    }
    m_count += static_cast<int64_t>(channelCount) * frames;
}

std::string LevelMeter::Describe() const {
    if (m_peak <= 0)
        return "silence";
    return "peak " + FormatLevel(20 * std::log10(m_peak)) + ", average " +
           FormatLevel(10 * std::log10(m_energy / static_cast<double>(m_count)));
}

}
