#include "filters/dynamics/BiquadFilter.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Nexel::Audio::DSP::Algorithm {

template <class V>
void BiquadFilter<V>::SetCut(CutKind kind, double angle) {
    const double w = std::min(angle, 0.999 * std::numbers::pi);
    const double cosine = std::cos(w), alpha = std::sin(w) * (std::numbers::sqrt2 / 2), scale = 1 / (1 + alpha);
    const double gain = (kind == CutKind::Low ? 1 + cosine : 1 - cosine) * scale;
    b0 = gain / 2;
    b1 = kind == CutKind::Low ? -gain : gain;
    a1 = 2 * cosine * scale;
    a2 = (alpha - 1) * scale;
}

template struct BiquadFilter<TLanes<1>>;
template struct BiquadFilter<TLanes<2>>;

}
