#pragma once

#include <cstdint>
#include <string>

namespace Host {

/// The peak and the average level of a whole sound.
class LevelMeter {
public:
    void Add(const float* const* channels, int32_t channelCount, int32_t frames);

    double GetPeak() const { return m_peak; }
    std::string Describe() const;

private:
    double m_peak = 0;
    double m_energy = 0;
    int64_t m_count = 0;
};

}
