#pragma once

#include <algorithm>
#include <cstdint>
#include <type_traits>

#include "core/DynamicVector.h"
#include "core/ISerializable.h"
#include "core/IVector.h"

namespace Nexel::Core {

// How a lookup table finds the value at a position between its samples. Interpolators read neighbours without looking
// for the ends: the table keeps copies of its end values, the guards, around the samples. `storage` begins with the
// guards before the first value, `last` is the index of the last value.

/// The value of the nearest sample.
template <class X, class Y>
struct TNearestInterpolator {
    static constexpr int kGuardsBefore = 0;
    static constexpr int kGuardsAfter = 0;

    static Y Interpolate(const Y* storage, int last, X position) {
        return storage[std::min(static_cast<int>(position + X(0.5)), last)];
    }
};

/// A straight line between two samples.
template <class X, class Y>
struct TLinearInterpolator {
    static constexpr int kGuardsBefore = 0;
    static constexpr int kGuardsAfter = 1;

    static Y Interpolate(const Y* storage, int last, X position) {
        const int index = std::min(static_cast<int>(position), last);
        const X share = position - static_cast<X>(index);
        return storage[index] + (storage[index + 1] - storage[index]) * share;
    }
};

/// A smooth curve through the samples that never leaves the range of its two neighbours: it is flat at every extremum
/// and at both ends.
template <class X, class Y>
struct TConstrainedSplineInterpolator {
    static constexpr int kGuardsBefore = 1;
    static constexpr int kGuardsAfter = 2;

    static Y Interpolate(const Y* storage, int last, X position) {
        const X guarded = position + X(1);
        const int index = std::min(static_cast<int>(guarded), last + 1);
        const X t = guarded - static_cast<X>(index);
        const Y y0 = storage[index - 1];
        const Y y1 = storage[index];
        const Y y2 = storage[index + 1];
        const Y y3 = storage[index + 2];

        const Y d = y2 - y1;
        // A third of the slopes at both samples. A positive product leaves no divisor of 0.
        Y right = 0;
        if ((y3 - y2) * d > Y(0))
            right = (y3 - y2) * d * Y(2.0 / 3.0) / (y3 - y1);
        Y left = 0;
        if ((y1 - y0) * d > Y(0))
            left = (y1 - y0) * d * Y(2.0 / 3.0) / (y2 - y0);

        const Y a = Y(-2) * left - right + d;
        const Y b = Y(2) * right + left - d - a;
        return y1 + ((d - Y(3) * a - b) * t + t * t * (b * t + Y(3) * a));
    }
};

/// A function given by samples at even distances over [min, max], both included. Outside that range its end values
/// continue; without samples it is 0. T, float or double, is the type of the values and of the whole computation.
///
/// Evaluation takes the same time for every size. There is no lock: owners keep writing and reading apart.
template <class T, class TInterpolator>
class TLookupTable : public virtual Containers::ICount {
public:
    using Value = T;
    using Function = T (*)(T);

    TLookupTable() : TLookupTable(0, nullptr, 0, 0) {}

    /// Samples the function; without one all values are 0.
    TLookupTable(int count, Function function, T min, T max);

    int GetCount() const override { return m_count; }

    /// New values are 0. The guards stay as they are: call `UpdateGuards` after the values are written.
    void SetCount(int count) override;

    void SetMin(T min) {
        m_min = min;
        UpdateFactor();
    }
    void SetMax(T max) {
        m_max = max;
        UpdateFactor();
    }
    T GetMin() const { return m_min; }
    T GetMax() const { return m_max; }

    double GetValue(double x) const { return GetValueAt(GetPosition(static_cast<T>(x))); }

    /// Where x lies among the samples: 0 at the first, count - 1 at the last. x is clamped to the range, NaN is its
    /// beginning.
    T GetPosition(T x) const {
        if (!(x == x))
            x = m_min;
        if (x > m_max)
            x = m_max;
        if (x < m_min)
            x = m_min;
        return (x - m_min) * m_factor;
    }

    /// The value at a position among the samples.
    T GetValueAt(T position) const {
        if (m_count == 0)
            return 0;
        const T last = static_cast<T>(m_count - 1);
        // Also catches the NaN of damaged bounds.
        if (!(position > 0))
            position = 0;
        if (position > last)
            position = last;
        return TInterpolator::Interpolate(m_storage.GetData(), m_count - 1, position);
    }

    /// The storage for owners that fill the table themselves: it begins with the guards before the first value.
    T* GetData() { return m_storage.GetData(); }
    T* GetValues() { return m_storage.GetData() + TInterpolator::kGuardsBefore; }
    const T* GetValues() const { return m_storage.GetData() + TInterpolator::kGuardsBefore; }

    /// Gives the guards the first and the last value.
    void UpdateGuards();

private:
    static constexpr int kGuards = TInterpolator::kGuardsBefore + TInterpolator::kGuardsAfter;

    void UpdateFactor() {
        // With equal bounds every position is 0, whatever the factor.
        if (m_min < m_max || m_min > m_max)
            m_factor = static_cast<T>(m_count - 1) / (m_max - m_min);
    }

    int m_count;
    TDynamicVector<T, CStepGrowthStrategy, TMemoryCopier<T>> m_storage;
    T m_min = 0;
    T m_max = 0;
    /// Samples for each unit of x.
    T m_factor = 0;
};

template <class T, class TInterpolator>
TLookupTable<T, TInterpolator>::TLookupTable(int count, Function function, T min, T max)
    : m_count(std::max(count, 0)), m_storage(m_count + kGuards), m_min(min), m_max(max) {
    UpdateFactor();
    if (!function)
        return;

    T* data = GetData();
    for (int i = 0; i < TInterpolator::kGuardsBefore; ++i)
        *data++ = function(min);
    const T step = m_count > 1 ? T(1) / static_cast<T>(m_count - 1) : T(0);
    for (int i = 0; i < m_count; ++i)
        *data++ = function(min + (max - min) * (static_cast<T>(i) * step));
    for (int i = 0; i < TInterpolator::kGuardsAfter; ++i)
        *data++ = function(max);
}

template <class T, class TInterpolator>
void TLookupTable<T, TInterpolator>::SetCount(int count) {
    const int oldSize = m_storage.GetSize();
    m_count = std::max(count, 0);
    m_storage.SetSize(m_count + kGuards, true);
    // Room that was left over still holds old values.
    for (int i = oldSize; i < m_storage.GetSize(); ++i)
        m_storage[i] = 0;
    UpdateFactor();
}

template <class T, class TInterpolator>
void TLookupTable<T, TInterpolator>::UpdateGuards() {
    if (m_count == 0)
        return;
    T* values = GetValues();
    std::fill_n(GetData(), TInterpolator::kGuardsBefore, values[0]);
    std::fill_n(values + m_count, TInterpolator::kGuardsAfter, values[m_count - 1]);
}

}

namespace Nexel::Serialization {

// A table in a document: "min", "max", "valuesCount" and "values", a block with the values in the byte order of the
// machine that wrote it.

template <class TTable>
class TLookupTableSerializer : public ISerialize {
public:
    explicit TLookupTableSerializer(const TTable& table) : m_table(&table) {}

    bool Serialize(IWriteDataStream& stream) const override {
        const auto writeBound = [&](const char* name, typename TTable::Value value) {
            if constexpr (std::is_same_v<typename TTable::Value, float>)
                return stream.WriteFloat(name, value);
            else
                return stream.WriteDouble(name, value);
        };
        const int count = m_table->GetCount();
        bool isWritten = writeBound("min", m_table->GetMin());
        isWritten = writeBound("max", m_table->GetMax()) && isWritten;
        isWritten = stream.WriteInt("valuesCount", count) && isWritten;
        const unsigned size = static_cast<unsigned>(count * sizeof(typename TTable::Value));
        return stream.WriteData("values", m_table->GetValues(), size) && isWritten;
    }

private:
    const TTable* m_table;
};

/// A block that does not fit the count leaves the old values and is no failure. Missing bounds and a missing count are 0,
/// or stay in an incremental stream.
template <class TTable>
class TLookupTableDeSerializer : public IDeSerialize {
public:
    explicit TLookupTableDeSerializer(TTable& table) : m_table(&table) {}

    bool DeSerialize(IReadDataStream& stream) override {
        const bool hasMin = ReadBound(stream, "min", m_table->GetMin(), &TTable::SetMin);
        const bool hasMax = ReadBound(stream, "max", m_table->GetMax(), &TTable::SetMax);

        std::int32_t count = m_table->GetCount();
        if (!stream.ReadInt("valuesCount", count) && !stream.IsIncremental())
            count = 0;
        count = std::max(count, 0);
        unsigned size = 0;
        const bool hasValues = stream.ReadDataInto("values", nullptr, size);
        const bool fits = hasValues && size == count * sizeof(typename TTable::Value);
        // Damaged counts must not take more memory than the document or the table already has.
        const bool isDamaged = !fits && count > std::max(m_table->GetCount(), kMaxCountWithoutValues);
        m_table->SetCount(isDamaged ? 0 : count);
        if (isDamaged)
            return false;
        if (!hasValues)
            return stream.IsIncremental();
        if (fits && count > 0) {
            stream.ReadDataInto("values", m_table->GetValues(), size);
            m_table->UpdateGuards();
        }
        return (hasMin && hasMax) || stream.IsIncremental();
    }

private:
    static constexpr int kMaxCountWithoutValues = 4096;

    using Value = typename TTable::Value;

    bool ReadBound(IReadDataStream& stream, const char* name, Value value, void (TTable::*set)(Value)) {
        bool isRead;
        if constexpr (std::is_same_v<Value, float>)
            isRead = stream.ReadFloat(name, value);
        else
            isRead = stream.ReadDouble(name, value);
        if (!isRead && !stream.IsIncremental())
            value = 0;
        (m_table->*set)(value);
        return isRead;
    }

    TTable* m_table;
};

}
