#pragma once

namespace Nexel::DataModel::Objects {

/// Converts a parameter's value into the position of its control, 0 at the minimum and 1 at the maximum, and back.
class IParamPositionMapper {
public:
    virtual double ValueToPosition(double value) const = 0;
    virtual double PositionToValue(double position) const = 0;
    /// The caller owns the copy.
    virtual IParamPositionMapper* Clone() const = 0;
    virtual ~IParamPositionMapper() = default;
};

}
