#pragma once

#include "math/FunctionClass.h"
#include "math/SweepTimes.h"

namespace Nexel::Math {

/// The recent history of a value as a curve over time: x = 0 is the newest point, x = -2 is two time units before it.
/// Between points it is linear; where nothing was recorded it has its default value.
///
/// Size it with `SetPointsCount` before the first point. Neither recording nor evaluating allocates.
class CSweptValues : public TFunctionClass<CSweptValues, IFunction> {
public:
    static constexpr const char* kTypeName = "CSweptValues";
    static constexpr const char* kTypeId = "{852FDB81-5DDA-4440-9598-AF98A8CFBC3D}";

    /// Drops all points and makes room for the next power of two.
    void SetPointsCount(int count);
    void SetDefaultValue(double value) { m_defaultValue = value; }
    /// The span of time that the owner wants to show. It is stored, and does not bound the history.
    void SetDuration(double duration) { m_times.SetDuration(duration); }

    /// Records a value, in place of the oldest one when the room is taken. False when the time does not advance.
    bool AddPoint(double time, double value);

    /// Moves the whole history, so that its newest point was taken at this time.
    void SetCurrentTime(double time) { m_times.SetCurrentTime(time); }

    /// The rate at which the points came.
    double GetPointsPerSecond() const { return m_times.GetPointsPerSecond(); }
    /// The room for points.
    int GetSlotCount() const { return m_values.GetSize(); }

    double GetValue(double x) const override;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

private:
    double m_defaultValue = 0.0;
    Core::TDynamicVector<double> m_values;
    CSweepTimes m_times;
};

}
