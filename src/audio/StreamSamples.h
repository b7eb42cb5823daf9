#pragma once

#include <algorithm>
#include <cstddef>

namespace Nexel::Audio::DSP {

/// Zeroes samples that lie `stride` floats apart; with a stride of 0 there is one.
inline void ZeroSamples(float* samples, int stride, int count) {
    if (!samples || count <= 0)
        return;
    if (stride == 1)
        std::fill_n(samples, count, 0.0f);
    else if (stride == 0)
        *samples = 0.0f;
    else
        for (int i = 0; i < count; ++i)
            samples[static_cast<std::ptrdiff_t>(i) * stride] = 0.0f;
}

}
