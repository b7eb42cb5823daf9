#include "math/PositionMappers.h"

#include <cmath>

#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {

double CLinearPositionMapper::GetScale(double min, double max) {
    return max - min != 0.0 ? 1.0 / (max - min) : 1.0;
}

double CLinearPositionMapper::ValueToPosition(double value) const {
    return (ApplyValueType(value, m_min, m_max, m_valueType) - m_min) * m_factor;
}

double CLinearPositionMapper::PositionToValue(double position) const {
    return ApplyValueType((m_max - m_min) * position + m_min, m_min, m_max, m_valueType);
}

double CLogPositionMapper::GetScale(double min, double max) {
    return min != 0.0 && min != max ? 1.0 / std::log(max / min) : 1.0;
}

double CLogPositionMapper::ValueToPosition(double value) const {
    const double constrained = ApplyValueType(value, m_min, m_max, m_valueType);
    const bool hasLogarithm = m_min < 0.0 || m_min > 0.0;
    if (!hasLogarithm)
        return value < m_max || value > m_max ? 0.0 : 1.0;
    return std::log(constrained / m_min) * m_factor;
}

double CLogPositionMapper::PositionToValue(double position) const {
    const double value = std::pow(m_max, position) * std::pow(m_min, 1.0 - position);
    return ApplyValueType(value, m_min, m_max, m_valueType);
}

}
