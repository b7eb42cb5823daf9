#pragma once

#include <memory>

#include "math/IFunction.h"
#include "math/IParamPositionMapper.h"

namespace Nexel::DataModel::Objects {

/// Shapes the way of a control by a function and its inverse. Clamps nothing.
class CFunctionPositionMapper : public IParamPositionMapper {
public:
    /// `positionFunction` leads from a position to the normalised value, `valueFunction` back; both within 0..1. The
    /// mapper owns them, so hand in clones of shared functions.
    CFunctionPositionMapper(int valueType, double min, double max, Math::IFunction* positionFunction, Math::IFunction* valueFunction);

    void SetValueType(int valueType);
    void SetMin(double min);
    void SetMax(double max);
    double GetMin() const;
    double GetMax() const;

    double ValueToPosition(double value) const override;
    double PositionToValue(double position) const override;
    IParamPositionMapper* Clone() const override;

private:
    int m_valueType;
    double m_min;
    double m_max;
    double m_factor;
    std::unique_ptr<Math::IFunction> m_positionFunction;
    std::unique_ptr<Math::IFunction> m_valueFunction;
};

}
