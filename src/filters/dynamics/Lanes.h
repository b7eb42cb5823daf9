#pragma once

#include <bit>
#include <cstdint>
#include <emmintrin.h>

// Channels take the same steps, so they run side by side: a value of each channel in one vector register. Code over
// a lane type works for one channel, where the type is a plain double, and for several. Comparisons give a mask, and
// `mask ? a : b` picks lane by lane.
//
// Everything here is always inlined: the audio path is compiled for more than one kind of machine, and these hand
// vectors of different registers around.
//
// The audio path's own logarithm and power stand here too. They are good to some -180 dB, which is far below anything
// audible, and several times as fast as the C library's. Where a sample waits for the one before, the time until a result
// is there counts more than the number of steps: hence the pairwise sums.

// Which is why it does not matter how vectors would be passed to a function that is called.
#pragma GCC diagnostic ignored "-Wpsabi"

#define NEXEL_LANES_INLINE [[gnu::always_inline]] inline

namespace Nexel::Audio::DSP::Algorithm {

template <int Count>
struct SLanes {
    typedef double Type __attribute__((vector_size(Count * sizeof(double))));
    typedef std::uint64_t Bits __attribute__((vector_size(Count * sizeof(double))));
};
template <>
struct SLanes<1> {
    using Type = double;
    using Bits = std::uint64_t;
};

template <int Count>
using TLanes = typename SLanes<Count>::Type;

template <class V>
inline constexpr int laneCount = sizeof(V) / sizeof(double);

template <class V>
using TLaneBits = typename SLanes<laneCount<V>>::Bits;

template <class V>
NEXEL_LANES_INLINE V Broadcast(double value) {
    return V{} + value;
}

template <class V>
NEXEL_LANES_INLINE double GetLane(const V& lanes, int index) {
    if constexpr (laneCount<V> == 1)
        return lanes;
    else
        return lanes[index];
}

template <class V>
NEXEL_LANES_INLINE void SetLane(V& lanes, int index, double value) {
    if constexpr (laneCount<V> == 1)
        lanes = value;
    else
        lanes[index] = value;
}

/// The other channel's value in each lane.
template <class V>
NEXEL_LANES_INLINE V SwapLanes(const V& lanes) {
    if constexpr (laneCount<V> == 1)
        return lanes;
    else
        return V{lanes[1], lanes[0]};
}

template <class V>
NEXEL_LANES_INLINE V Abs(const V& x) {
    constexpr std::uint64_t magnitude = 0x7fffffffffffffff;
    return std::bit_cast<V>(std::bit_cast<TLaneBits<V>>(x) & magnitude);
}

// Left to itself, the compiler takes two steps for these where one side is a constant.

template <class V>
NEXEL_LANES_INLINE V Min(const V& a, const V& b) {
    if constexpr (laneCount<V> == 2)
        return V(_mm_min_pd(__m128d(a), __m128d(b)));
    else
        return a < b ? a : b;
}

template <class V>
NEXEL_LANES_INLINE V Max(const V& a, const V& b) {
    if constexpr (laneCount<V> == 2)
        return V(_mm_max_pd(__m128d(a), __m128d(b)));
    else
        return a > b ? a : b;
}

// Recursive states must never fill up with denormal numbers, which are slow, and the processor's own switch for them
// belongs to the host's thread. Followers of levels see magnitudes that never reach zero; filters drop what is left of
// an old sound from time to time. Both happen some 2000 dB below full scale.

/// The magnitude, for those who follow it.
template <class V>
NEXEL_LANES_INLINE V GetLevel(const V& x) {
    return Max(Abs(x), Broadcast<V>(1e-100));
}

/// The state of a filter, or zero in place of next to nothing.
template <class V>
NEXEL_LANES_INLINE V Settle(const V& state) {
    return Abs(state) >= 1e-100 ? state : V{};
}

/// The binary logarithm of a positive, normal number.
template <class V>
NEXEL_LANES_INLINE V Log2(const V& x) {
    // clang-format off
    // A Chebyshev fit of log2(1 + t) / t from sqrt(1/2) - 1 to sqrt(2) - 1. log2(1) is exactly 0.
    constexpr double k[] = {1.4426950417560511,   -0.7213475119905358, 0.48089790445500086,  -0.36067466009513405,
                            0.2885755897331174,   -0.24044757077719425, 0.20504002106652403, -0.17919457239512765,
                            0.17234259277671127,  -0.16765051818984325, 0.09481863798699576};
    // clang-format on
    using Bits = TLaneBits<V>;
    constexpr std::uint64_t one = 0x3ff0000000000000, rootOfHalf = 0x3fe6a09e667f3bcd;
    constexpr std::uint64_t exponentField = 0x7ff0000000000000, integerTail = 0x4330000000000000;
    // x = 2^exponent * (1 + t)
    const Bits bits = std::bit_cast<Bits>(x);
    const Bits shifted = bits + (one - rootOfHalf);
    const V t = std::bit_cast<V>(Bits(bits - ((shifted & exponentField) - one))) - 1.0;
    const V exponent = std::bit_cast<V>(Bits((shifted >> 52) | integerTail)) - (0x1p52 + 1023);

    const V t2 = t * t, t4 = t2 * t2;
    const V first = (exponent + k[0] * t) + t2 * (k[1] + k[2] * t);
    const V second = (k[3] + k[4] * t) + t2 * (k[5] + k[6] * t);
    const V third = (k[7] + k[8] * t) + t2 * (k[9] + k[10] * t);
    return first + (t4 * second + (t4 * t4) * third);
}

/// 2^x for an x from -500 to 500: far enough from the largest and smallest numbers for products of the result.
template <class V>
NEXEL_LANES_INLINE V Exp2(const V& x) {
    // A Chebyshev fit of (2^f - 1) / f from -1/2 to 1/2. 2^0 is exactly 1: a compressor at rest passes its input bit for bit.
    constexpr double k[] = {0.6931471805599453,   0.24022650922288757,   0.055504108839096185,  0.009618056678524637,
                            0.001333350238616277, 0.0001546144469856913, 1.5297323760701075e-05};
    using Bits = TLaneBits<V>;
    constexpr double rounding = 0x1.8p52;
    const V shifted = x + rounding;
    const V f = x - (shifted - rounding);

    const V f2 = f * f;
    const V fraction = ((1.0 + k[0] * f) + f2 * (k[1] + k[2] * f)) + (f2 * f2) * ((k[3] + k[4] * f) + f2 * (k[5] + k[6] * f));
    return std::bit_cast<V>(Bits(std::bit_cast<Bits>(fraction) + (std::bit_cast<Bits>(shifted) << 52)));
}

/// base^exponent for a base of at least 0, which counts as 1e-100 at least, and a result within the range of `Exp2`.
template <class V>
NEXEL_LANES_INLINE V Power(const V& base, const V& exponent) {
    return Exp2(V(exponent * Log2(Max(base, Broadcast<V>(1e-100)))));
}

template <class V>
NEXEL_LANES_INLINE V SquareRoot(const V& x) {
    // Not the C library's, which also looks for negative numbers.
    if constexpr (laneCount<V> == 1)
        return _mm_cvtsd_f64(_mm_sqrt_pd(_mm_set1_pd(x)));
    else
        return V(_mm_sqrt_pd(__m128d(x)));
}

}
