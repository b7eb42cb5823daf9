#pragma once

#include "core/Ownership.h"
#include "math/FunctionClass.h"
#include "math/SweepTimes.h"

namespace Nexel::Math {

/// The recent history of a curve as a surface: x is the time, as for `CSweptValues`, and y goes into the curve of that
/// moment. Between two recorded curves it is linear; where nothing was recorded the default function, at first 0, answers.
///
/// It owns clones of all that is recorded. Size it with `SetPointsCount` before the first curve.
class CSweptCurvesFunction : public TFunctionClass<CSweptCurvesFunction, IBinaryFunction> {
public:
    static constexpr const char* kTypeName = "CSweptCurvesFunction";
    static constexpr const char* kTypeId = "{D4E5AB2C-72BD-446e-BC18-BA7745DCA94A}";

    CSweptCurvesFunction();

    /// Drops all curves and makes room for the next power of two.
    void SetPointsCount(int count);
    void SetDefaultFunction(const IFunction& function) { m_defaultFunction.Set(function.Clone(), true); }
    /// As `CSweptValues::SetDuration`.
    void SetDuration(double duration) { m_times.SetDuration(duration); }

    /// Records a copy of the curve, in place of the oldest one when the room is taken. False when the time does not
    /// advance.
    bool AddCurve(double time, const IFunction& curve);

    /// Moves the whole history, so that its newest curve was taken at this time.
    void SetCurrentTime(double time) { m_times.SetCurrentTime(time); }

    double GetValue(double x, double y) const override;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    using CCurve = Core::TOwnershipWithClone<IFunction>;

    bool ReadCurves(Serialization::IReadDataStream& stream);
    bool ReadDefaultFunction(Serialization::IReadDataStream& stream);
    void SetCurveCount(int count);
    /// A slot that a document left empty is 0.
    double GetCurveValue(int slot, double y) const;

    CCurve m_defaultFunction;
    Core::TDynamicVector<CCurve> m_curves;
    CSweepTimes m_times;
};

}
