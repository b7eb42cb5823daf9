#pragma once

#include "filters/dynamics/Lanes.h"

#include <array>

namespace Nexel::Audio::DSP::Algorithm {

/// One side of a 2x stage: a half-band low-pass of two chains of allpass sections, the second half a sample later.
///
/// Every section looks two samples back, so even and odd samples never meet. On the way up every other sample is zero,
/// on the way down every other result is dropped: each chain then runs at the lower rate and sees only what matters.
template <class V>
class PolyphaseHalfBandFilter {
public:
    /// One sample through both chains; `first` and `second` go in as the chains' inputs and come out as their results.
    NEXEL_LANES_INLINE void Process(V& first, V& second) {
        m_first.Process(first, {0.1271414136264853, 0.6528245886369117, 0.9176942834328115});
        m_second.Process(second, {0.40056789819445626, 0.8204163891923343, 0.9763114515836773});
    }

    /// To be called every few hundred samples: see Lanes.h.
    void Settle() {
        m_first.Settle();
        m_second.Settle();
    }

private:
    static constexpr int sectionCount = 3;

    /// Allpass sections y = x' + c (x - y'), where ' is the sample before. Each one's input is the output of the section
    /// before it, so one list holds all of the past.
    struct SChain {
        V past[sectionCount + 1] = {};

        NEXEL_LANES_INLINE void Process(V& x, const double (&coefficients)[sectionCount]) {
            for (int i = 0; i < sectionCount; ++i) {
                const V y = past[i] + coefficients[i] * (x - past[i + 1]);
                past[i] = x;
                x = y;
            }
            past[sectionCount] = x;
        }

        void Settle() {
            for (V& state : past)
                state = Algorithm::Settle(state);
        }
    };
    SChain m_first, m_second;
};

/// Runs something at 2 or 4 times the sample rate. The filters are recursive and count as no latency.
template <class V>
class HalfBandOversampler {
public:
    static constexpr int maxStages = 2;

    /// 0, 1 or 2 stages of 2x. A stage that comes into use starts clean.
    void SetStageCount(int count) {
        for (int i = m_stageCount; i < count; ++i)
            m_stages[i] = SStage();
        m_stageCount = count;
    }
    int GetStageCount() const { return m_stageCount; }

    void Reset() { m_stages.fill(SStage()); }

    /// From `count` samples of `in` to twice as many in `out`, through the stage of this level.
    void Up(int level, const V* in, V* out, int count) {
        PolyphaseHalfBandFilter<V> filter = m_stages[level].up;
        for (int i = 0; i < count; ++i) {
            V even = in[i], odd = in[i];
            filter.Process(even, odd);
            out[2 * i] = even;
            out[2 * i + 1] = odd;
        }
        filter.Settle();
        m_stages[level].up = filter;
    }

    /// Back from twice `count` samples of `in` to `count` in `out`, which may be the same memory.
    void Down(int level, const V* in, V* out, int count) {
        PolyphaseHalfBandFilter<V> filter = m_stages[level].down;
        V previous = m_stages[level].previous;
        for (int i = 0; i < count; ++i) {
            V even = in[2 * i], odd = previous;
            previous = in[2 * i + 1];
            filter.Process(even, odd);
            out[i] = 0.5 * (even + odd);
        }
        filter.Settle();
        m_stages[level].down = filter;
        m_stages[level].previous = previous;
    }

private:
    struct SStage {
        PolyphaseHalfBandFilter<V> up, down;
        /// The last odd sample on the way down.
        V previous{};
    };
    std::array<SStage, maxStages> m_stages;
    int m_stageCount = 0;
};

}
