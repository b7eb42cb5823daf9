#pragma once

#include "filters/dynamics/Lanes.h"

namespace Nexel::Audio::DSP::Algorithm {

enum class CutKind { Low, High };

/// A second-order Butterworth section that cuts lows or highs.
template <class V>
struct BiquadFilter {
    double b0 = 0.0, b1 = 0.0, a1 = 0.0, a2 = 0.0;
    V x1{}, x2{}, y1{}, y2{};

    void Reset() { x1 = x2 = y1 = y2 = V{}; }

    /// `angle`: the cut-off in radians a sample. It ends just below half the sample rate, where the section would
    /// become unstable.
    void SetCut(CutKind kind, double angle);

    NEXEL_LANES_INLINE V Process(const V& x) {
        // The newest output comes in last, because the next sample waits for it.
        return Advance(x, V((b0 * (x + x2) + b1 * x1 + a2 * y2) + a1 * y1));
    }

    /// The same for a sample that everything else waits for: it comes in last.
    NEXEL_LANES_INLINE V ProcessAwaited(const V& x) { return Advance(x, V((b0 * x2 + b1 * x1 + a2 * y2 + a1 * y1) + b0 * x)); }

    /// To be called every few hundred samples: see Lanes.h.
    void Settle() {
        y1 = Algorithm::Settle(y1);
        y2 = Algorithm::Settle(y2);
    }

private:
    NEXEL_LANES_INLINE V Advance(const V& x, const V& y) {
        x2 = x1, x1 = x;
        y2 = y1, y1 = y;
        return y;
    }
};

}
