#include "math/LUTFunction.h"

#include "core/ObjectFactory.h"

namespace Nexel::Math {

template <class TTable>
double TCircularLUTFunction<TTable>::GetValue(double x) const {
    const TTable& table = m_function.GetTable();
    const int count = table.GetCount();
    const auto isPlace = [count](std::int32_t index) { return index >= 0 && index < count; };
    const bool fits = m_count == count && isPlace(offset) && offset < count - 1 && isPlace(currentIndex) && isPlace(limit);

    const Value period = static_cast<Value>(count - 1);
    Value place = table.GetPosition(static_cast<Value>(x));
    if (fits)
        place += static_cast<Value>(offset);
    if (place >= period)
        place -= period;

    if (fits && currentIndex != limit) {
        const bool isBehindStart = place >= static_cast<Value>(currentIndex);
        const bool isBeforeLimit = place < static_cast<Value>(limit);
        const bool isReadable = currentIndex < limit ? isBehindStart && isBeforeLimit : isBehindStart || isBeforeLimit;
        if (!isReadable)
            return table.GetValues()[currentIndex];
    }
    return table.GetValueAt(place);
}

template <class TTable>
bool TCircularLUTFunction<TTable>::Serialize(Serialization::IWriteDataStream& stream) const {
    bool isWritten = stream.WriteObject("function", m_function);
    isWritten = stream.WriteInt("offset", offset) && isWritten;
    isWritten = stream.WriteInt("currentIndex", currentIndex) && isWritten;
    isWritten = stream.WriteInt("count", m_count) && isWritten;
    return stream.WriteInt("limit", limit) && isWritten;
}

template <class TTable>
bool TCircularLUTFunction<TTable>::DeSerialize(Serialization::IReadDataStream& stream) {
    bool isRead = stream.ReadObject("function", m_function);
    isRead = stream.ReadInt("offset", offset) && isRead;
    isRead = stream.ReadInt("currentIndex", currentIndex) && isRead;
    isRead = stream.ReadInt("count", m_count) && isRead;
    isRead = stream.ReadInt("limit", limit) && isRead;
    return isRead || stream.IsIncremental();
}

template <class TTable>
double TDeprecatedCircularLUTFunction<TTable>::GetValue(double x) const {
    const TTable& table = this->GetTable();
    auto shifted = static_cast<typename TTable::Value>(x) + offsetValue;
    if (shifted > table.GetMax())
        shifted += table.GetMin() - table.GetMax();
    return table.GetValue(shifted);
}

template <class TTable>
bool TDeprecatedCircularLUTFunction<TTable>::Serialize(Serialization::IWriteDataStream& stream) const {
    const bool hasTable = TLUTFunction<TTable>::Serialize(stream);
    return stream.WriteFloat("offsetValue", offsetValue) && hasTable;
}

template <class TTable>
bool TDeprecatedCircularLUTFunction<TTable>::DeSerialize(Serialization::IReadDataStream& stream) {
    const bool hasTable = TLUTFunction<TTable>::DeSerialize(stream);
    return stream.ReadFloat("offsetValue", offsetValue) && hasTable;
}

template class TCircularLUTFunction<CFloatNearestTable>;
template class TCircularLUTFunction<CFloatLinearTable>;
template class TCircularLUTFunction<CFloatSplineTable>;
template class TCircularLUTFunction<CDoubleSplineTable>;
template class TDeprecatedCircularLUTFunction<CFloatSplineTable>;

namespace {

template <class... C>
bool Register() {
    return (Runtime::TStaticFactory<C, IFunction>::Register() & ...);
}

[[maybe_unused]] const bool registered =
    Register<TLUTFunction<CFloatNearestTable>, TLUTFunction<CFloatLinearTable>, TLUTFunction<CFloatSplineTable>,
             TCircularLUTFunction<CFloatNearestTable>, TCircularLUTFunction<CFloatLinearTable>,
             TCircularLUTFunction<CFloatSplineTable>, TDeprecatedCircularLUTFunction<CFloatSplineTable>,
             TLUTFunction<CDoubleNearestTable>, TLUTFunction<CDoubleLinearTable>, TLUTFunction<CDoubleSplineTable>,
             TCircularLUTFunction<CDoubleSplineTable>>();

}

}
