#include "datamodel/FunctionPositionMapper.h"

#include "math/PositionMappers.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {

CFunctionPositionMapper::CFunctionPositionMapper(int valueType, double min, double max, Math::IFunction* positionFunction,
                                                 Math::IFunction* valueFunction)
    : m_valueType(valueType),
      m_min(min),
      m_max(max),
      m_factor(CLinearPositionMapper::GetScale(min, max)),
      m_positionFunction(positionFunction),
      m_valueFunction(valueFunction) {}

void CFunctionPositionMapper::SetValueType(int valueType) {
    m_valueType = valueType;
}

void CFunctionPositionMapper::SetMin(double min) {
    m_min = min;
    m_factor = CLinearPositionMapper::GetScale(m_min, m_max);
}

void CFunctionPositionMapper::SetMax(double max) {
    m_max = max;
    m_factor = CLinearPositionMapper::GetScale(m_min, m_max);
}

double CFunctionPositionMapper::GetMin() const {
    return m_min;
}
double CFunctionPositionMapper::GetMax() const {
    return m_max;
}

double CFunctionPositionMapper::ValueToPosition(double value) const {
    return m_valueFunction->GetValue((ApplyValueType(value, m_min, m_max, m_valueType) - m_min) * m_factor);
}

double CFunctionPositionMapper::PositionToValue(double position) const {
    const double value = (m_max - m_min) * m_positionFunction->GetValue(position) + m_min;
    return ApplyValueType(value, m_min, m_max, m_valueType);
}

IParamPositionMapper* CFunctionPositionMapper::Clone() const {
    return new CFunctionPositionMapper(m_valueType, m_min, m_max, m_positionFunction->Clone(), m_valueFunction->Clone());
}

}
