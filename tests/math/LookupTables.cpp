#include <gtest/gtest.h>

#include <cstring>
#include <limits>

#include "Fixtures.h"
#include "core/ObjectFactory.h"
#include "math/LUTFunction.h"

namespace Nexel::Math {
namespace {

using Serialization::CMemDataObject;

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
constexpr double kInfinity = std::numeric_limits<double>::infinity();

template <class TTable>
void Fill(TTable& table, double min, double max, std::initializer_list<double> values) {
    table.SetMin(static_cast<typename TTable::Value>(min));
    table.SetMax(static_cast<typename TTable::Value>(max));
    table.SetCount(static_cast<int>(values.size()));
    std::copy(values.begin(), values.end(), table.GetValues());
    table.UpdateGuards();
}

struct SPoint {
    double x;
    double value;
};

template <class TTable>
void ExpectCurve(double min, double max, std::initializer_list<double> values, std::initializer_list<SPoint> points) {
    TTable table;
    Fill(table, min, max, values);
    for (const auto& [x, value] : points)
        EXPECT_EQ(table.GetValue(x), value) << "at " << x;
}

TEST(LookupTables, Interpolation) {
    const std::initializer_list<SPoint> line = {{0.25, 5}, {1, 20}, {7, 20}, {-3, 0}, {kNaN, 0}, {kInfinity, 20}};
    ExpectCurve<CFloatLinearTable>(0, 1, {0, 10, 20}, line);
    ExpectCurve<CDoubleLinearTable>(0, 1, {0, 10, 20}, line);
    ExpectCurve<CFloatNearestTable>(0, 2, {1, 2, 3}, {{0.5, 2}, {0.49, 1}, {2, 3}, {9, 3}});
    const std::initializer_list<SPoint> squares = {{0, 0}, {0.5, 0.3125}, {1.5, 2.21875}, {2.5, 6.96875}, {3, 9}, {4, 9}};
    ExpectCurve<CDoubleSplineTable>(0, 3, {0, 1, 4, 9}, squares);
    // Flat at a peak: the curve never rises above it.
    ExpectCurve<CDoubleSplineTable>(0, 2, {0, 1, 0}, {{0.25, 0.15625}, {0.5, 0.5}, {1, 1}, {1.5, 0.5}});
}

TEST(LookupTables, SampleAFunction) {
    const CDoubleLinearTable table(
        5, [](double x) { return x * x; }, -1.0, 1.0);
    for (const auto& [x, value] : {SPoint{-1, 1}, {-0.5, 0.25}, {0, 0}, {0.25, 0.125}, {1, 1}})
        EXPECT_EQ(table.GetValue(x), value);
    const CDoubleSplineTable single(
        1, [](double x) { return x + 10; }, 2.0, 4.0);
    EXPECT_EQ(single.GetValue(3), 12);
}

TEST(LookupTables, NothingToRead) {
    for (double x : {-1.0, 0.0, 1.0, kNaN}) {
        EXPECT_EQ(CFloatNearestTable().GetValue(x), 0);
        EXPECT_EQ(CFloatLinearTable(0, nullptr, 0, 1).GetValue(x), 0);
        EXPECT_EQ(CDoubleSplineTable(-5, nullptr, 0, 1).GetValue(x), 0);
        EXPECT_EQ(TCircularLUTFunction<CFloatSplineTable>().GetValue(x), 0);
        EXPECT_EQ(TDeprecatedCircularLUTFunction<CFloatSplineTable>().GetValue(x), 0);
    }
}

template <class TFunction>
void ExpectStored(const char* typeId) {
    SCOPED_TRACE(typeId);
    EXPECT_STREQ(Runtime::TypeIdOf<TFunction>(), typeId);
    TFunction function;
    Fill(function.GetTable(), -1, 1, {3, 1, 4, 1, 5});
    if constexpr (requires { function.SetCount(5); }) {
        function.SetCount(5);
        function.offset = 2;
        function.currentIndex = 1;
        function.limit = 3;
    }
    if constexpr (requires { function.offsetValue; })
        function.offsetValue = 0.5;

    const std::unique_ptr<IFunction> read = WriteAndRead<IFunction>(function);
    ASSERT_TRUE(read);
    const std::unique_ptr<IFunction> clone(function.Clone());
    for (double x = -1.5; x < 1.5; x += 0.125) {
        EXPECT_EQ(read->GetValue(x), function.GetValue(x));
        EXPECT_EQ(clone->GetValue(x), function.GetValue(x));
    }
}

// Presets name the tables by these identifiers.
TEST(LookupTables, ComeBackFromDocuments) {
    ExpectStored<TLUTFunction<CFloatNearestTable>>("{231C870E-FE12-41c6-8C0D-922CA68AD4F4}");
    ExpectStored<TLUTFunction<CFloatLinearTable>>("{1AB22102-22F5-45b9-BDAF-54B85C61968F}");
    ExpectStored<TLUTFunction<CFloatSplineTable>>("{CBE364D9-829B-4dd4-91B0-69DE39D28923}");
    ExpectStored<TCircularLUTFunction<CFloatNearestTable>>("{C33C6CF6-09E7-47A3-BDEA-D6859969022E}");
    ExpectStored<TCircularLUTFunction<CFloatLinearTable>>("{1591F27D-516A-4D26-806D-BCAF5444EE31}");
    ExpectStored<TCircularLUTFunction<CFloatSplineTable>>("{AAC13163-0B6E-4a60-A1BE-257878A0B336}");
    ExpectStored<TDeprecatedCircularLUTFunction<CFloatSplineTable>>("{C2D27847-1FD3-461e-9E92-922EAE3D07E2}");
    ExpectStored<TLUTFunction<CDoubleNearestTable>>("{D568469B-FBD0-41d4-AAF7-B66CA0F5B62A}");
    ExpectStored<TLUTFunction<CDoubleLinearTable>>("{0DC93898-2AE9-4dea-B435-A1E7D2862B8E}");
    ExpectStored<TLUTFunction<CDoubleSplineTable>>("{629B2D7F-DC01-4b8f-807A-404F3C396155}");
    ExpectStored<TCircularLUTFunction<CDoubleSplineTable>>("{F659F5AF-E3E2-455d-82B7-F07A47473B31}");
}

/// The document of a float table, with a block of `size` zero bytes as its values.
CMemDataObject MakeDocument(float min, float max, int count, unsigned size) {
    CMemDataObject document;
    document.WriteFloat("min", min);
    document.WriteFloat("max", max);
    document.WriteInt("valuesCount", count);
    document.WriteData("values", std::string(size, '\0').data(), size);
    return document;
}

TEST(LookupTables, DamagedDocuments) {
    const float infinity = std::numeric_limits<float>::infinity();
    // clang-format off
    const struct {
        const char* what;
        CMemDataObject document;
        bool isRead;
        int count;
    } cases[] = {
        {"a block that does not fit", MakeDocument(0, 1, 3, 8), true, 3},
        {"a negative count", MakeDocument(0, 1, -7, 8), true, 0},
        {"far more values than the document has", MakeDocument(0, 1, 60000, 8), false, 0},
        {"a count without end", MakeDocument(0, 1, 2000000000, 8), false, 0},
        {"no range", MakeDocument(infinity, -infinity, 3, 12), true, 3},
        {"bounds that are no numbers", MakeDocument(static_cast<float>(kNaN), 1, 3, 12), true, 3},
        {"a missing block", [] { CMemDataObject d = MakeDocument(0, 1, 3, 0); d.RemoveValue("values"); return d; }(), false, 3},
    };
    // clang-format on
    for (const auto& [what, document, isRead, count] : cases) {
        SCOPED_TRACE(what);
        CFloatSplineTable table;
        Fill(table, 0, 1, {7, 7});
        CMemDataObject source(document);
        EXPECT_EQ(Serialization::TLookupTableDeSerializer(table).DeSerialize(source), isRead);
        EXPECT_EQ(table.GetCount(), count);
        for (double x : {-kInfinity, 0.0, 0.5, 1.0, kInfinity, kNaN})
            EXPECT_TRUE(table.GetValue(x) >= 0 && table.GetValue(x) <= 7);
    }

    CFloatLinearTable kept;
    Fill(kept, 2, 4, {7, 8});
    CIncrementalDocument changes;
    changes.WriteFloat("max", 6);
    EXPECT_TRUE(Serialization::TLookupTableDeSerializer(kept).DeSerialize(changes));
    EXPECT_EQ(kept.GetValue(4), 7.5);

    CFloatLinearTable large(
        100000, [](float) { return 7.0f; }, 0, 1);
    EXPECT_TRUE(Serialization::TLookupTableDeSerializer(large).DeSerialize(changes));
    EXPECT_EQ(large.GetValue(6), 7);
}

TEST(LookupTables, Rings) {
    TCircularLUTFunction<CFloatLinearTable> ring(5, nullptr, 0, 4);
    Fill(ring.GetTable(), 0, 4, {10, 11, 12, 13, 10});
    const struct {
        const char* what;
        int offset, currentIndex, limit;
        std::initializer_list<SPoint> points;
    } cases[] = {
        {"shifted", 3, 0, 0, {{0, 13}, {0.5, 11.5}, {1, 10}, {2, 11}, {4, 13}}},
        {"a window", 3, 1, 3, {{0, 11}, {1, 11}, {2, 11}, {2.5, 11.5}, {3, 12}, {4, 11}}},
        {"a window over the seam", 0, 3, 1, {{0, 10}, {0.5, 10.5}, {1, 13}, {2, 13}, {3, 13}}},
        {"an offset outside the ring", 4, 0, 0, {{0, 10}, {1, 11}}},
        {"indices of a damaged document", 2147483647, -5, 1 << 30, {{0, 10}, {1, 11}, {3, 13}}},
    };
    for (const auto& [what, offset, currentIndex, limit, points] : cases) {
        SCOPED_TRACE(what);
        ring.offset = offset;
        ring.currentIndex = currentIndex;
        ring.limit = limit;
        for (const auto& [x, value] : points)
            EXPECT_EQ(ring.GetValue(x), value) << "at " << x;
    }

    TDeprecatedCircularLUTFunction<CFloatSplineTable> shifted;
    Fill(shifted.GetTable(), 0, 1, {0, 1, 2, 3, 4});
    shifted.offsetValue = 0.5;
    EXPECT_EQ(shifted.GetValue(0.75), shifted.GetTable().GetValue(0.25));
}

}
}
