#include "math/SweepTimes.h"

#include <algorithm>
#include <bit>

#include "core/SerializationTemplates.h"

namespace Nexel::Math {

namespace {

constexpr int kMaxSlots = 1 << 30;

/// At least 2 for one point, 1 for none.
int GetRingSize(int count) {
    if (count >= kMaxSlots)
        return kMaxSlots;
    const unsigned wanted = static_cast<unsigned>(std::max(count, 0));
    return static_cast<int>(wanted >= 2 && std::has_single_bit(wanted) ? wanted : std::bit_ceil(wanted + 1));
}

}

void CSweepTimes::SetPointsCount(int count) {
    Clear();
    m_times.SetSize(GetRingSize(count), true);
    std::fill(m_times.begin(), m_times.end(), 0.0);
    m_mask = m_times.GetSize() - 1;
    m_currentIndex = -1;
}

int CSweepTimes::Add(double time) {
    const int slots = GetSlotCount();
    const bool advances = m_pointsCount == 0 ? time == time : time > m_times[GetSlot(m_currentIndex)];
    if (slots == 0 || !advances)
        return -1;

    m_currentIndex = GetSlot(m_currentIndex + 1);
    m_pointsCount = std::min(m_pointsCount + 1, slots);
    m_times[m_currentIndex] = time;
    if (m_pointsCount >= 2) {
        const double oldest = m_times[GetSlot(m_currentIndex - m_pointsCount + 1)];
        m_pointsPerSecond = static_cast<float>(m_pointsCount - 1) / (time - oldest);
    }
    return m_currentIndex;
}

void CSweepTimes::SetCurrentTime(double time) {
    if (m_pointsCount == 0)
        return;
    const double shift = time - m_times[GetSlot(m_currentIndex)];
    for (double& slotTime : m_times)
        slotTime += shift;
}

CSweepTimes::SSegment CSweepTimes::Find(double x) const {
    if (m_pointsCount == 0)
        return {};
    if (x >= 0.0)
        return {m_currentIndex, m_currentIndex, 0.0};
    if (m_pointsCount == 1)
        return {};

    const int oldest = m_currentIndex - m_pointsCount + 1;
    const double time = m_times[m_currentIndex] + x;

    // The rate predicts where to begin; from there it is a few steps. Never behind the last segment, because nothing
    // follows the newest point.
    const double guess = m_pointsPerSecond * x + 0.5;
    int index = guess > 1 - m_pointsCount ? m_currentIndex + static_cast<int>(std::min(guess, 0.0)) : oldest;
    index = std::min(index, m_currentIndex - 1);
    while (index < m_currentIndex - 1 && time > m_times[GetSlot(index)])
        ++index;
    while (index >= oldest && !(time >= m_times[GetSlot(index)]))
        --index;
    if (index < oldest)
        return {};

    const int from = GetSlot(index);
    const int to = GetSlot(index + 1);
    return {from, to, (time - m_times[from]) / (m_times[to] - m_times[from])};
}

bool CSweepTimes::Write(Serialization::IWriteDataStream& stream) const {
    bool isWritten = stream.WriteObject("times", Serialization::TVectorSerializer(m_times, "time"));
    isWritten = stream.WriteInt("currentIndex", m_currentIndex) && isWritten;
    isWritten = stream.WriteInt("mask", m_mask) && isWritten;
    isWritten = stream.WriteInt("pointsCount", m_pointsCount) && isWritten;
    isWritten = stream.WriteDouble("duration", m_duration) && isWritten;
    return stream.WriteDouble("pointsPerSecond", m_pointsPerSecond) && isWritten;
}

bool CSweepTimes::Read(Serialization::IReadDataStream& stream) {
    const auto readOrReset = [&stream](bool isRead, auto& value) {
        if (!isRead && !stream.IsIncremental())
            value = 0;
        return isRead;
    };
    Serialization::TDynamicVectorDeSerializer<Core::TDynamicVector<double>> times(m_times, "time");
    bool isRead = stream.ReadObject("times", times);
    isRead = readOrReset(stream.ReadInt("currentIndex", m_currentIndex), m_currentIndex) && isRead;
    isRead = readOrReset(stream.ReadInt("mask", m_mask), m_mask) && isRead;
    isRead = readOrReset(stream.ReadInt("pointsCount", m_pointsCount), m_pointsCount) && isRead;
    isRead = readOrReset(stream.ReadDouble("duration", m_duration), m_duration) && isRead;
    return readOrReset(stream.ReadDouble("pointsPerSecond", m_pointsPerSecond), m_pointsPerSecond) && isRead;
}

bool CSweepTimes::Check(int valueCount) {
    const int slots = GetSlotCount();
    const bool isRing = slots >= 2 && std::has_single_bit(static_cast<unsigned>(slots)) && m_mask == slots - 1;
    if (!isRing || valueCount != slots)
        return false;

    const bool hasPoints = m_currentIndex >= 0 && m_currentIndex < slots && m_pointsCount > 0 && m_pointsCount <= slots;
    if (!hasPoints) {
        m_currentIndex = -1;
        m_pointsCount = 0;
    }
    return true;
}

void CSweepTimes::Clear() {
    m_times.SetSize(0, true);
    m_currentIndex = 0;
    m_mask = 0;
    m_pointsCount = 0;
}

}
