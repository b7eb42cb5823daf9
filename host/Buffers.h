#pragma once

#include <cstdint>
#include <vector>

namespace Host {

/// Buffers for a number of channels, and the array of pointers that plug-ins take.
class Buffers {
public:
    Buffers(int32_t channels, int32_t frames) : m_samples(static_cast<size_t>(channels) * frames) {
        for (int32_t i = 0; i < channels; ++i)
            m_channels.push_back(m_samples.data() + static_cast<size_t>(i) * frames);
    }

    float** Get() { return m_channels.data(); }

private:
    std::vector<float> m_samples;
    std::vector<float*> m_channels;
};

}
