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
    void Reset() { m_sections = {}; }

    /// One sample through both chains; `first` and `second` go in as the chains' inputs and come out as their results.
    void Process(V& first, V& second)
    {
        for (std::size_t i = 0; i < m_sections.size(); ++i) {
            first = m_sections[i].first.Process(first, firstCoefficients[i]);
            second = m_sections[i].second.Process(second, secondCoefficients[i]);
        }
    }

private:
    static constexpr std::array firstCoefficients = {0.1271414136264853, 0.6528245886369117, 0.9176942834328115};
    static constexpr std::array secondCoefficients = {0.40056789819445626, 0.8204163891923343, 0.9763114515836773};

    struct SAllpass {
        V x1{}, y1{};

        V Process(const V& x, double coefficient)
        {
            const V y = Flush(V(x1 + coefficient * (x - y1)));
            x1 = x, y1 = y;
            return y;
        }
    };
    struct SSections {
        SAllpass first, second;
    };
    std::array<SSections, firstCoefficients.size()> m_sections;
};

/// Runs something at 2 or 4 times the sample rate. The filters are recursive and count as no latency.
template <class V>
class HalfBandOversampler {
public:
    static constexpr int maxStages = 2;

    /// 0, 1 or 2 stages of 2x. A stage that comes into use starts clean.
    void SetStageCount(int count)
    {
        for (int i = m_stageCount; i < count; ++i)
            m_stages[i].Reset();
        m_stageCount = count;
    }
    int GetStageCount() const { return m_stageCount; }

    void Reset()
    {
        for (SStage& stage : m_stages)
            stage.Reset();
    }

    /// From `count` samples of `in` to twice as many in `out`, through the stage of this level.
    void Up(int level, const V* in, V* out, int count)
    {
        PolyphaseHalfBandFilter<V> filter = m_stages[level].up;
        for (int i = 0; i < count; ++i) {
            V even = in[i], odd = in[i];
            filter.Process(even, odd);
            out[2 * i] = even;
            out[2 * i + 1] = odd;
        }
        m_stages[level].up = filter;
    }

    /// Back from twice `count` samples of `in` to `count` in `out`, which may be the same memory.
    void Down(int level, const V* in, V* out, int count)
    {
        PolyphaseHalfBandFilter<V> filter = m_stages[level].down;
        V previous = m_stages[level].previous;
        for (int i = 0; i < count; ++i) {
            V even = in[2 * i], odd = previous;
            previous = in[2 * i + 1];
            filter.Process(even, odd);
            out[i] = 0.5 * (even + odd);
        }
        m_stages[level].down = filter;
        m_stages[level].previous = previous;
    }

private:
    struct SStage {
        PolyphaseHalfBandFilter<V> up, down;
        /// The last odd sample on the way down.
        V previous{};

        void Reset() { *this = SStage(); }
    };
    std::array<SStage, maxStages> m_stages;
    int m_stageCount = 0;
};

}
