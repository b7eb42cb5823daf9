#include "datamodel/RatioPositionMapper.h"

#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {

double CRatioPositionMapper::SHalf::ValueToPosition(double value) const {
    const double position = range.ValueToPosition(value);
    return shaper ? shaper->ValueToPosition(position) : position;
}

double CRatioPositionMapper::SHalf::PositionToValue(double position) const {
    return range.PositionToValue(shaper ? shaper->PositionToValue(position) : position);
}

CRatioPositionMapper::CRatioPositionMapper(double min, double max, IParamPositionMapper* lowShaper, IParamPositionMapper* highShaper)
    : m_min(min),
      m_max(max),
      m_low{{kReal, min, max}, std::unique_ptr<IParamPositionMapper>(lowShaper)},
      m_high{{kReal, min, max}, std::unique_ptr<IParamPositionMapper>(highShaper)} {
    ArrangeRanges();
}

void CRatioPositionMapper::SetMin(double min) {
    m_min = min;
    ArrangeRanges();
}

void CRatioPositionMapper::SetMax(double max) {
    m_max = max;
    ArrangeRanges();
}

void CRatioPositionMapper::ArrangeRanges() {
    m_singleRange = (m_min - 1.0) * (m_max - 1.0) >= 0.0;
    m_reversed = !m_singleRange && !(m_max > m_min);
    if (m_singleRange) {
        m_low.range = m_high.range = {kReal, m_min, m_max};
    } else {
        m_low.range = {kReal, m_reversed ? m_max : m_min, 1.0};
        m_high.range = {kReal, 1.0, m_reversed ? m_min : m_max};
    }
}

double CRatioPositionMapper::ValueToPosition(double value) const {
    if (m_singleRange)
        return m_low.ValueToPosition(value);

    const double position = value >= 1.0 ? 0.5 + 0.5 * m_high.ValueToPosition(value) : 0.5 * m_low.ValueToPosition(value);
    return m_reversed ? 1.0 - position : position;
}

double CRatioPositionMapper::PositionToValue(double position) const {
    if (m_singleRange)
        return m_low.PositionToValue(position);

    if (m_reversed)
        position = 1.0 - position;
    return position >= 0.5 ? m_high.PositionToValue((position - 0.5) * 2.0) : m_low.PositionToValue(2.0 * position);
}

IParamPositionMapper* CRatioPositionMapper::Clone() const {
    return new CRatioPositionMapper(m_min, m_max, m_low.shaper ? m_low.shaper->Clone() : nullptr,
                                    m_high.shaper ? m_high.shaper->Clone() : nullptr);
}

}
