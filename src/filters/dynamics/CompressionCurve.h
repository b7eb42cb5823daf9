#pragma once

#include "filters/dynamics/Lanes.h"

namespace Nexel::Audio::DSP::Functions {

/// One stage of a dynamics curve, which acts on one side of a threshold. Everything but the ratio is in the unit of the
/// levels, usually decibels.
struct SCompressionStage {
    /// The slope of the output beyond the threshold; 1 changes nothing.
    double ratio = 1.0;
    double threshold = 0.0;
    /// Half the width of the soft knee.
    double knee = 0.0;
    /// The largest change in either direction.
    double range = 1000.0;
};

/// The two-stage curve in the form that the audio path reads. The lower stage acts below its threshold; the upper one
/// acts above its own, on what the lower stage made of the level.
class CCompressionCurve {
public:
    CCompressionCurve() = default;

    /// `unit`: how many of the stages' units make one unit of the levels that this curve will see.
    CCompressionCurve(const SCompressionStage& lower, const SCompressionStage& upper, double unit = 1.0)
        : m_lower(lower, unit), m_upper(upper, unit)
    {
    }

    bool IsFlat() const { return m_lower.slope == 0.0 && m_upper.slope == 0.0; }

    /// The gain at a level: output less input.
    template <class V>
    NEXEL_LANES_INLINE V GetGain(const V& level) const
    {
        V gain{};
        if (m_lower.slope != 0.0)
            gain = m_lower.GetChange(V(m_lower.threshold + m_lower.knee - level));
        if (m_upper.slope != 0.0)
            gain -= m_upper.GetChange(V(level + gain - (m_upper.threshold - m_upper.knee)));
        return gain;
    }

private:
    struct SStage {
        SStage() = default;
        SStage(const SCompressionStage& stage, double unit)
            // A ratio that is not a number counts as 1.
            : slope(stage.ratio == stage.ratio ? 1 - stage.ratio : 0.0), threshold(stage.threshold / unit),
              knee(stage.knee / unit), curvature(stage.knee > 0 ? unit / (4 * stage.knee) : 0.0),
              range(stage.range / unit)
        {
        }

        /// `depth`: how far the level lies past the near end of the knee, on the side where the stage acts.
        template <class V>
        NEXEL_LANES_INLINE V GetChange(const V& depth) const
        {
            const V inside = Algorithm::Max(depth, V{});
            const V change = slope * (inside < 2 * knee ? V(inside * inside * curvature) : V(inside - knee));
            return Algorithm::Max(Algorithm::Min(change, Algorithm::Broadcast<V>(range)),
                                  Algorithm::Broadcast<V>(-range));
        }

        double slope = 0.0, threshold = 0.0, knee = 0.0, curvature = 0.0, range = 0.0;
    };
    SStage m_lower, m_upper;
};

}
