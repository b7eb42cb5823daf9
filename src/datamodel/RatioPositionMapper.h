#pragma once

#include <memory>

#include "math/PositionMappers.h"

namespace Nexel::DataModel::Objects {

/// Puts ratio 1 in the middle of the control: smaller ratios take one half of the way, greater ones the other. A range
/// given from high to low runs the control backwards; one that does not span 1 takes the whole way. Clamps nothing.
class CRatioPositionMapper : public IParamPositionMapper {
public:
    /// The shapers bend the half below 1 and the half above 1, from position to position; the mapper owns them. Either
    /// may be null for a linear half.
    CRatioPositionMapper(double min, double max, IParamPositionMapper* lowShaper, IParamPositionMapper* highShaper);

    void SetMin(double min);
    void SetMax(double max);

    double ValueToPosition(double value) const override;
    double PositionToValue(double position) const override;
    IParamPositionMapper* Clone() const override;

private:
    struct SHalf {
        double ValueToPosition(double value) const;
        double PositionToValue(double position) const;

        CLinearPositionMapper range;
        std::unique_ptr<IParamPositionMapper> shaper;
    };

    void ArrangeRanges();

    double m_min;
    double m_max;
    SHalf m_low;
    SHalf m_high;
    bool m_reversed = false;
    bool m_singleRange = false;
};

}
