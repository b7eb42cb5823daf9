#pragma once

#include "core/DynamicVector.h"
#include "core/ISerializable.h"

namespace Nexel::Math {

/// When the points of a recorded history were taken: a ring of slots whose number is a power of two. It tells the
/// history where to put a new point and which points surround a moment; what was recorded lies in the history's own slots.
class CSweepTimes {
public:
    /// The points around a moment. `from` is -1 where nothing was recorded, and equal to `to` on a single point.
    struct SSegment {
        int from = -1;
        int to = -1;
        /// How far the moment lies on the way, from 0 to 1.
        double share = 0.0;
    };

    /// Drops all points and makes room for at least so many.
    void SetPointsCount(int count);
    int GetSlotCount() const { return m_times.GetSize(); }

    /// The slot for a new point, the oldest one when all are taken; -1 when the time does not advance, is NaN, or there
    /// is no room yet.
    int Add(double time);

    /// Moves all points, so that the newest one was taken at this time.
    void SetCurrentTime(double time);

    void SetDuration(double duration) { m_duration = duration; }
    double GetPointsPerSecond() const { return m_pointsPerSecond; }

    /// `x` counts from the newest point, so that the past is negative.
    SSegment Find(double x) const;

    bool Write(Serialization::IWriteDataStream& stream) const;
    bool Read(Serialization::IReadDataStream& stream);
    /// After reading: whether the times fit the ring and as many recorded values. Index and count of the points that
    /// don't fit mean that there are none.
    bool Check(int valueCount);
    /// Leaves no slot.
    void Clear();

private:
    int GetSlot(int index) const { return index & m_mask; }

    Core::TDynamicVector<double> m_times;
    /// The newest point, -1 before the first one. Indices may run below 0: the mask brings them back into the ring.
    int m_currentIndex = -1;
    int m_mask = 0;
    int m_pointsCount = 0;
    double m_duration = 0.0;
    double m_pointsPerSecond = 0.0;
};

}
