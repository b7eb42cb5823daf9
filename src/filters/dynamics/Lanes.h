#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>

// Channels take the same steps, so they run side by side: a value of each channel in one vector register. Code over
// a lane type works for one channel, where the type is a plain double, and for several. Comparisons give a mask, and
// `mask ? a : b` picks lane by lane.
//
// Everything here is always inlined: the audio path is compiled for more than one kind of machine, and these hand
// vectors of different registers around.
//
// The audio path's own logarithm and power stand here too. They are good to some -200 dB, which is far below anything
// audible, and several times as fast as the C library's.

// Which is why it does not matter how vectors would be passed to a function that is called.
#pragma GCC diagnostic ignored "-Wpsabi"

#define NEXEL_LANES_INLINE [[gnu::always_inline]] inline

namespace Nexel::Audio::DSP::Algorithm {

template <int Count>
struct SLanes {
    typedef double Type __attribute__((vector_size(Count * sizeof(double))));
    typedef std::int64_t Bits __attribute__((vector_size(Count * sizeof(double))));
};
template <>
struct SLanes<1> {
    using Type = double;
    using Bits = std::int64_t;
};

template <int Count>
using TLanes = typename SLanes<Count>::Type;

template <class V>
inline constexpr int laneCount = sizeof(V) / sizeof(double);

template <class V>
using TLaneBits = typename SLanes<laneCount<V>>::Bits;

template <class V>
NEXEL_LANES_INLINE V Broadcast(double value)
{
    return V{} + value;
}

template <class V>
NEXEL_LANES_INLINE double GetLane(const V& lanes, int index)
{
    if constexpr (laneCount<V> == 1)
        return lanes;
    else
        return lanes[index];
}

template <class V>
NEXEL_LANES_INLINE void SetLane(V& lanes, int index, double value)
{
    if constexpr (laneCount<V> == 1)
        lanes = value;
    else
        lanes[index] = value;
}

/// The other channel's value in each lane.
template <class V>
NEXEL_LANES_INLINE V SwapLanes(const V& lanes)
{
    if constexpr (laneCount<V> == 1)
        return lanes;
    else
        return V{lanes[1], lanes[0]};
}

template <class V>
NEXEL_LANES_INLINE V Abs(const V& x)
{
    constexpr std::int64_t magnitude = 0x7fffffffffffffff;
    return std::bit_cast<V>(std::bit_cast<TLaneBits<V>>(x) & magnitude);
}

template <class V>
NEXEL_LANES_INLINE V Min(const V& a, const V& b)
{
    return a < b ? a : b;
}

template <class V>
NEXEL_LANES_INLINE V Max(const V& a, const V& b)
{
    return a > b ? a : b;
}

// Recursive states must never fill up with denormal numbers, which are slow, and the processor's own switch for them
// belongs to the host's thread. Followers of levels see magnitudes that never reach zero; filters drop what is left of
// an old sound from time to time. Both happen some 2000 dB below full scale.

/// The magnitude, for those who follow it.
template <class V>
NEXEL_LANES_INLINE V GetLevel(const V& x)
{
    return Abs(x) + 1e-100;
}

/// The state of a filter, or zero in place of next to nothing.
template <class V>
NEXEL_LANES_INLINE V Settle(const V& state)
{
    return Abs(state) >= 1e-100 ? state : V{};
}

namespace Detail {

template <const auto& Coefficients, std::size_t First, std::size_t Count, class V>
NEXEL_LANES_INLINE V Polynomial(const V* powers)
{
    if constexpr (Count == 1)
        return Broadcast<V>(Coefficients[First]);
    else {
        constexpr std::size_t half = std::bit_ceil(Count) / 2;
        return Polynomial<Coefficients, First, half>(powers) +
               powers[std::countr_zero(half)] * Polynomial<Coefficients, First + half, Count - half>(powers);
    }
}

// Chebyshev fits of log2(1 + t) / t from sqrt(1/2) - 1 to sqrt(2) - 1 and of (2^f - 1) / f from -1/2 to 1/2.
// These forms make log2(1) exactly 0 and 2^0 exactly 1: a compressor at rest passes its input bit for bit.
inline constexpr std::array logCoefficients = {
    1.4426950408708794,   -0.7213475209631551, 0.4808983601762459,  -0.3606736553159396, 0.28853739437873954,
    -0.24045433696411997, 0.20617283226751987, -0.1802710257711494, 0.15878356832510718, -0.14349039375280995,
    0.14495052999815844,  -0.1414478821058739, 0.07553790398013412};
inline constexpr std::array powerCoefficients = {
    0.6931471805599453,     0.2402265069581299,     0.055504108664760424,  0.009618129159402558, 0.0013333558179043112,
    0.00015403455852453838, 1.525268684626772e-05, 1.3255224878668817e-06, 1.0203121063391729e-07};

}

/// The binary logarithm of a positive, normal number.
template <class V>
NEXEL_LANES_INLINE V Log2(const V& x)
{
    using Bits = TLaneBits<V>;
    constexpr std::int64_t one = 0x3ff0000000000000, rootOfHalf = 0x3fe6a09e667f3bcd;
    constexpr std::int64_t exponentField = 0x7ff0000000000000, integerTail = 0x4330000000000000;
    // x = 2^exponent * mantissa with a mantissa from sqrt(1/2) to sqrt(2).
    const Bits bits = std::bit_cast<Bits>(x);
    const Bits shifted = bits + (one - rootOfHalf);
    const V mantissa = std::bit_cast<V>(Bits(bits - (shifted & exponentField) + one));
    const V exponent = std::bit_cast<V>(Bits((shifted >> 52) | integerTail)) - (0x1p52 + 1023);

    const V t = mantissa - 1.0;
    const V t2 = t * t, t4 = t2 * t2;
    const V powers[] = {t, t2, t4, t4 * t4};
    return exponent + t * Detail::Polynomial<Detail::logCoefficients, 0, Detail::logCoefficients.size()>(powers);
}

/// 2^x for an x from -500 to 500. Others count as the nearer end, so that no product gets near the denormal numbers.
template <class V>
NEXEL_LANES_INLINE V Exp2(const V& x)
{
    using Bits = TLaneBits<V>;
    constexpr double rounding = 0x1.8p52;
    const V limited = Min(Max(x, Broadcast<V>(-500)), Broadcast<V>(500));
    const V shifted = limited + rounding;
    const V f = limited - (shifted - rounding);
    const V f2 = f * f, f4 = f2 * f2;
    const V powers[] = {f, f2, f4, f4 * f4};
    const V fraction =
        1.0 + f * Detail::Polynomial<Detail::powerCoefficients, 0, Detail::powerCoefficients.size()>(powers);
    return std::bit_cast<V>(Bits(std::bit_cast<Bits>(fraction) + (std::bit_cast<Bits>(shifted) << 52)));
}

/// base^exponent for a base of at least 0, with 2^-1021 in place of 0.
template <class V>
NEXEL_LANES_INLINE V Power(const V& base, const V& exponent)
{
    return Exp2(V(exponent * Log2(Max(base, Broadcast<V>(0x1p-1021)))));
}

template <class V>
NEXEL_LANES_INLINE V SquareRoot(const V& x)
{
    if constexpr (laneCount<V> == 1)
        return __builtin_sqrt(x);
    else {
        V result;
        for (int i = 0; i < laneCount<V>; ++i)
            result[i] = __builtin_sqrt(x[i]);
        return result;
    }
}

}
