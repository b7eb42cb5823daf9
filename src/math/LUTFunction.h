#pragma once

#include "core/LookupTable.h"
#include "math/FunctionClass.h"

namespace Nexel::Math {

using CFloatNearestTable = Core::TLookupTable<float, Core::TNearestInterpolator<float, float>>;
using CFloatLinearTable = Core::TLookupTable<float, Core::TLinearInterpolator<float, float>>;
using CFloatSplineTable = Core::TLookupTable<float, Core::TConstrainedSplineInterpolator<float, float>>;
using CDoubleNearestTable = Core::TLookupTable<double, Core::TNearestInterpolator<double, double>>;
using CDoubleLinearTable = Core::TLookupTable<double, Core::TLinearInterpolator<double, double>>;
using CDoubleSplineTable = Core::TLookupTable<double, Core::TConstrainedSplineInterpolator<double, double>>;

/// A lookup table as a curve.
template <class TTable>
class TLUTFunction : public TFunctionClass<TLUTFunction<TTable>, IFunction> {
public:
    using Value = typename TTable::Value;

    TLUTFunction() = default;
    /// As the table's constructor.
    TLUTFunction(int count, typename TTable::Function function, Value min, Value max) : m_table(count, function, min, max) {}

    TTable& GetTable() { return m_table; }
    const TTable& GetTable() const { return m_table; }

    double GetValue(double x) const override { return m_table.GetValue(x); }

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        return stream.WriteObject("table", Serialization::TLookupTableSerializer<TTable>(m_table));
    }
    bool DeSerialize(Serialization::IReadDataStream& stream) override {
        Serialization::TLookupTableDeSerializer<TTable> reader(m_table);
        return stream.ReadObject("table", reader);
    }

private:
    TTable m_table;
};

/// A lookup table read as a ring, for histories that are written round and round. The last value stands at the same
/// place as the first, so that the ring has count - 1 places.
///
/// x = min is the place `offset`. Only the places from `currentIndex` up to `limit`, which is excluded, can be read;
/// elsewhere the value at `currentIndex` is held. The whole ring can be read when both are equal. Values that don't fit
/// the table, as a damaged document may bring them, count as an unshifted ring that can be read as a whole.
template <class TTable>
class TCircularLUTFunction : public TFunctionClass<TCircularLUTFunction<TTable>, IFunction>, public virtual Containers::ICount {
public:
    using Value = typename TTable::Value;

    TCircularLUTFunction() : TCircularLUTFunction(0, nullptr, 0, 0) {}
    /// As the table's constructor.
    TCircularLUTFunction(int count, typename TTable::Function function, Value min, Value max)
        : m_function(count, function, min, max), m_count(m_function.GetTable().GetCount()) {}

    TTable& GetTable() { return m_function.GetTable(); }

    int GetCount() const override { return m_count; }
    void SetCount(int count) override {
        GetTable().SetCount(count);
        m_count = GetTable().GetCount();
    }

    double GetValue(double x) const override;

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    std::int32_t offset = 0;
    std::int32_t currentIndex = 0;
    std::int32_t limit = 0;

private:
    TLUTFunction<TTable> m_function;
    std::int32_t m_count;
};

/// A spline curve whose x is shifted by an offset and wrapped once by the table's range. Kept for the documents that
/// hold it.
template <class TTable>
class TDeprecatedCircularLUTFunction : public TLUTFunction<TTable> {
public:
    double GetValue(double x) const override;

    const char* GetTypeId() const override { return Runtime::TypeIdOf<TDeprecatedCircularLUTFunction>(); }
    IFunction* Clone() const override { return new TDeprecatedCircularLUTFunction(*this); }

    bool Serialize(Serialization::IWriteDataStream& stream) const override;
    bool DeSerialize(Serialization::IReadDataStream& stream) override;

    typename TTable::Value offsetValue = 0;
};

}

namespace Nexel::Runtime {

#define NEXEL_LUT_TYPE(CLASS, TABLE, NAME, ID)    \
    template <>                                   \
    struct TTypeTexts<Math::CLASS<Math::TABLE>> { \
        static constexpr const char* name = NAME; \
        static constexpr const char* id = ID;     \
    }

NEXEL_LUT_TYPE(TLUTFunction, CFloatNearestTable, "NearestFloat32LutTable", "{231C870E-FE12-41c6-8C0D-922CA68AD4F4}");
NEXEL_LUT_TYPE(TLUTFunction, CFloatLinearTable, "LinearFloat32LutTable", "{1AB22102-22F5-45b9-BDAF-54B85C61968F}");
NEXEL_LUT_TYPE(TLUTFunction, CFloatSplineTable, "ConstrainedSplineFloat32LutTable", "{CBE364D9-829B-4dd4-91B0-69DE39D28923}");
NEXEL_LUT_TYPE(TCircularLUTFunction, CFloatNearestTable, "NearestFloat32CircularLutTable", "{C33C6CF6-09E7-47A3-BDEA-D6859969022E}");
NEXEL_LUT_TYPE(TCircularLUTFunction, CFloatLinearTable, "LinearFloat32CircularLutTable", "{1591F27D-516A-4D26-806D-BCAF5444EE31}");
NEXEL_LUT_TYPE(TCircularLUTFunction, CFloatSplineTable, "ConstrainedSplineFloat32CircularLutTable",
               "{AAC13163-0B6E-4a60-A1BE-257878A0B336}");
NEXEL_LUT_TYPE(TDeprecatedCircularLUTFunction, CFloatSplineTable, "DeprecatedConstrainedSplineFloat32CircularLutTable",
               "{C2D27847-1FD3-461e-9E92-922EAE3D07E2}");
NEXEL_LUT_TYPE(TLUTFunction, CDoubleNearestTable, "NearestFloat64LutTable", "{D568469B-FBD0-41d4-AAF7-B66CA0F5B62A}");
NEXEL_LUT_TYPE(TLUTFunction, CDoubleLinearTable, "LinearFloat64LutTable", "{0DC93898-2AE9-4dea-B435-A1E7D2862B8E}");
NEXEL_LUT_TYPE(TLUTFunction, CDoubleSplineTable, "ConstrainedSplineFloat64LutTable", "{629B2D7F-DC01-4b8f-807A-404F3C396155}");
NEXEL_LUT_TYPE(TCircularLUTFunction, CDoubleSplineTable, "ConstrainedSplineFloat64CircularLutTable",
               "{F659F5AF-E3E2-455d-82B7-F07A47473B31}");

#undef NEXEL_LUT_TYPE

}
