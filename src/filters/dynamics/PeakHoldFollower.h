#pragma once

#include "filters/dynamics/Lanes.h"

namespace Nexel::Audio::DSP::Algorithm {

/// Follows the peaks of a signal: rises at once, waits, then falls back towards it.
template <class V>
struct PeakHoldFollower {
    /// The part of the distance to the input that is left after one sample while falling.
    double release = 0.0;
    /// Samples to wait before falling.
    double hold = 0.0;

    V value{};
    V held{};

    void Reset() { value = held = V{}; }

    /// One sample's level, see `GetLevel`.
    NEXEL_LANES_INLINE void Process(const V& level) {
        const auto waiting = held < hold;
        const V left = waiting ? Broadcast<V>(1) : Broadcast<V>(release);
        held = level > value ? V{} : waiting ? V(held + 1.0) : held;
        value = Max(level, V(value * left + level * (1 - left)));
    }

    /// A run of samples, and the highest of them. While it waits and nothing exceeds it, only their number counts.
    NEXEL_LANES_INLINE void Process(const V* levels, int count, const V& highest) {
        bool waits = true;
        for (int lane = 0; lane < laneCount<V>; ++lane)
            waits = waits && GetLane(highest, lane) <= GetLane(value, lane) && GetLane(held, lane) + count <= hold;
        if (waits) {
            held += double(count);
            return;
        }
        PeakHoldFollower running = *this;
        for (int i = 0; i < count; ++i)
            running.Process(levels[i]);
        *this = running;
    }

    /// One sample's level, for a follower that never waits.
    NEXEL_LANES_INLINE void ProcessWithoutHold(const V& level) { value = Max(level, V(value * release + level * (1 - release))); }
};

}
