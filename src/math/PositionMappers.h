#pragma once

#include "math/IParamPositionMapper.h"

namespace Nexel::DataModel::Objects {

/// The range and value type of a parameter, as both mappers below keep them. Every value that they take or give is
/// constrained by the value type (`ApplyValueType`) but not clamped: positions outside [0, 1] go on along the curve.
/// `TMapper` supplies `GetScale(min, max)`, the factor from its own scale to a position.
template <class TMapper>
class TRangePositionMapper : public virtual IParamPositionMapper {
public:
    void SetValueType(int valueType) { m_valueType = valueType; }
    void SetMin(double min) {
        m_min = min;
        m_factor = TMapper::GetScale(m_min, m_max);
    }
    void SetMax(double max) {
        m_max = max;
        m_factor = TMapper::GetScale(m_min, m_max);
    }

    int GetValueType() const { return m_valueType; }
    double GetMin() const { return m_min; }
    double GetMax() const { return m_max; }

    IParamPositionMapper* Clone() const override { return new TMapper(static_cast<const TMapper&>(*this)); }

protected:
    TRangePositionMapper(int valueType, double min, double max)
        : m_valueType(valueType), m_min(min), m_max(max), m_factor(TMapper::GetScale(min, max)) {}

    int m_valueType;
    double m_min;
    double m_max;
    double m_factor;
};

/// Equal steps of the value are equal steps of the position.
class CLinearPositionMapper : public TRangePositionMapper<CLinearPositionMapper> {
public:
    CLinearPositionMapper(int valueType, double min, double max) : TRangePositionMapper(valueType, min, max) {}

    double ValueToPosition(double value) const override;
    double PositionToValue(double position) const override;

    static double GetScale(double min, double max);
};

/// Equal ratios of the value are equal steps of the position, as for frequencies. Both bounds need the same sign;
/// with a minimum of 0 only the positions 0 and 1 are left.
class CLogPositionMapper : public TRangePositionMapper<CLogPositionMapper> {
public:
    CLogPositionMapper(int valueType, double min, double max) : TRangePositionMapper(valueType, min, max) {}

    double ValueToPosition(double value) const override;
    double PositionToValue(double position) const override;

    static double GetScale(double min, double max);
};

}
