#include "math/SweptValues.h"

#include <algorithm>

#include "core/ObjectFactory.h"
#include "core/SerializationTemplates.h"

namespace Nexel::Math {

void CSweptValues::SetPointsCount(int count) {
    m_times.SetPointsCount(count);
    m_values.SetSize(m_times.GetSlotCount(), true);
    std::fill(m_values.begin(), m_values.end(), 0.0);
}

bool CSweptValues::AddPoint(double time, double value) {
    const int slot = m_times.Add(time);
    if (slot >= 0)
        m_values[slot] = value;
    return slot >= 0;
}

double CSweptValues::GetValue(double x) const {
    const CSweepTimes::SSegment segment = m_times.Find(x);
    if (segment.from < 0)
        return m_defaultValue;
    const double from = m_values[segment.from];
    return segment.from == segment.to ? from : segment.share * (m_values[segment.to] - from) + from;
}

bool CSweptValues::Serialize(Serialization::IWriteDataStream& stream) const {
    bool isWritten = stream.WriteInt("version", 1);
    isWritten = stream.WriteObject("values", Serialization::TVectorSerializer(m_values, "value")) && isWritten;
    isWritten = m_times.Write(stream) && isWritten;
    return stream.WriteDouble("defaultValue", m_defaultValue) && isWritten;
}

bool CSweptValues::DeSerialize(Serialization::IReadDataStream& stream) {
    std::int32_t version = 0;
    Serialization::TDynamicVectorDeSerializer<Core::TDynamicVector<double>> values(m_values, "value");
    bool isRead = stream.ReadInt("version", version);
    isRead = stream.ReadObject("values", values) && isRead;
    isRead = m_times.Read(stream) && isRead;
    const bool hasDefault = stream.ReadDouble("defaultValue", m_defaultValue);

    const bool fits = m_times.Check(m_values.GetSize());
    if (!fits) {
        m_values.SetSize(0, true);
        m_times.Clear();
    }
    if (!fits || (!hasDefault && !stream.IsIncremental()))
        m_defaultValue = 0.0;
    return (fits && isRead && hasDefault) || stream.IsIncremental();
}

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CSweptValues, IFunction>::Register();

}

}
