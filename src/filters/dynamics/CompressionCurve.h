#pragma once

#include "filters/dynamics/Lanes.h"

#include <cmath>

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

    /// `scale`: from the stages' unit to that of the levels which this curve will see.
    CCompressionCurve(const SCompressionStage& lower, const SCompressionStage& upper, double scale = 1.0)
        : m_lower(lower, scale),
          m_upper(upper, scale),
          m_lowerEnd((lower.threshold + lower.knee) * scale),
          m_upperStart((upper.threshold - upper.knee) * scale),
          m_apart(m_lower.slope == 0.0 || (m_lower.slope < 0.0 && m_lowerEnd <= m_upperStart)) {}

    bool IsFlat() const { return m_lower.slope == 0.0 && m_upper.slope == 0.0; }

    /// The gain at a level: output less input.
    template <class V>
    NEXEL_LANES_INLINE V GetGain(const V& level) const {
        const V change = m_lower.GetChange(V(m_lowerEnd - level));
        // A lower stage that only turns down what lies below the upper one never gives it anything to do. Then neither has
        // to wait for the other.
        const V between = m_apart ? level : V(level + change);
        return change - m_upper.GetChange(V(between - m_upperStart));
    }

private:
    struct SStage {
        SStage() = default;
        SStage(const SCompressionStage& stage, double scale) {
            // A ratio that is not a number counts as 1.
            if (!std::islessgreater(stage.ratio, 1.0))
                return;
            const double knee = stage.knee * scale;
            slope = 1 - stage.ratio;
            kneeEnd = 2 * knee;
            kneeBend = knee > 0 ? slope / (4 * knee) : 0.0;
            offset = -slope * knee;
            // The depth at which the change reaches the range.
            const double reach = stage.range * scale / std::fabs(slope);
            farthest = reach < knee ? std::sqrt(4 * knee * reach) : reach + knee;
        }

        /// `depth`: how far the level lies past the near end of the knee, on the side where the stage acts.
        template <class V>
        NEXEL_LANES_INLINE V GetChange(const V& depth) const {
            using namespace Algorithm;
            const V inside = Min(Max(depth, V{}), Broadcast<V>(farthest));
            return inside < kneeEnd ? V(inside * inside * kneeBend) : V(slope * inside + offset);
        }

        double slope = 0.0, kneeEnd = 0.0, kneeBend = 0.0, offset = 0.0, farthest = 0.0;
    };
    SStage m_lower, m_upper;
    double m_lowerEnd = 0.0, m_upperStart = 0.0;
    bool m_apart = false;
};

}
