#pragma once

#include "core/IVector.h"
#include "filters/dynamics/Lanes.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstdint>
#include <numbers>
#include <vector>

namespace Nexel::Audio::DSP::Algorithm {

/// How often each value of a signal occurred, with old occurrences fading away. The bins are the places of a lookup
/// table, which makes a curve of them.
///
/// A bin moves towards 1 with every value that falls into it and towards 0 with every other one. It catches up on the
/// ones it missed when it is next hit, and all bins do when the table is brought up to date: adding takes constant time.
template <class TTable>
class TAveragedHistogram : public virtual Containers::ICount {
public:
    explicit TAveragedHistogram(int count = 0, float min = 0, float max = 0) {
        m_table.SetMin(min);
        m_table.SetMax(max);
        SetCount(count);
    }

    int GetCount() const override { return m_table.GetCount(); }
    /// Clears all bins.
    void SetCount(int count) override {
        m_table.SetCount(count);
        m_bins.resize(m_table.GetCount());
        Clear();
    }

    /// After so many values that missed it, a bin has fallen to a tenth; with 0 it falls at once.
    void SetLength(double length) {
        m_decay = length > 0 ? std::pow(10, -1 / length) : 0.0;
        m_logDecay = length > 0 ? -std::numbers::log2e * std::numbers::ln10 / length : -500.0;
    }

    /// The histogram must have bins.
    void Add(float value) {
        // A value that is not a number counts as the lowest.
        SBin& bin = m_bins[int(m_table.GetPosition(value) + 0.5f)];
        if (bin.time != m_time)
            bin.value *= GetShare(m_time - bin.time);
        bin.value = 1 + (bin.value - 1) * m_decay;
        bin.time = ++m_time;
    }

    /// Brings the table up to date, and the scale that makes its highest bin 1 (0 when all bins are 0).
    void Update() {
        // One that is switched off has nothing to catch up on.
        if (m_time == 0 && m_scale == 0)
            return;
        float highest = 0;
        std::int64_t age = 0;
        double share = 1;
        for (int i = 0; i < GetCount(); ++i) {
            SBin& bin = m_bins[i];
            // Most bins have missed the same number of values.
            if (bin.value != 0 && m_time - bin.time != age) {
                age = m_time - bin.time;
                share = GetShare(age);
            }
            bin.value *= bin.value != 0 ? share : 1;
            if (bin.value < FLT_MIN)
                bin.value = 0;
            bin.time = 0;
            m_table.GetValues()[i] = float(bin.value);
            highest = std::max(highest, float(bin.value));
        }
        m_time = 0;
        UpdateGuards();
        m_scale = highest != 0 ? 1 / highest : 0.0f;
    }

    /// The scale stays until the next update.
    void Clear() {
        std::fill(m_bins.begin(), m_bins.end(), SBin());
        std::fill_n(m_table.GetValues(), GetCount(), 0.0f);
        UpdateGuards();
        m_time = 0;
    }

    const TTable& GetTable() const { return m_table; }
    double GetScale() const { return m_scale; }

private:
    struct SBin {
        double value = 0;
        /// When it was last hit, in values since the last update.
        std::int64_t time = 0;
    };

    /// What is left after so many values that missed.
    double GetShare(std::int64_t age) const { return Exp2(std::max(double(age) * m_logDecay, -500.0)); }

    void UpdateGuards() {
        m_table.UpdateGuards();
        // The curve rises from 0 at its lower end.
        std::fill(m_table.GetData(), m_table.GetValues(), 0.0f);
    }

    TTable m_table;
    std::vector<SBin> m_bins;
    double m_decay = 0, m_logDecay = -500;
    std::int64_t m_time = 0;
    double m_scale = 1;
};

}
