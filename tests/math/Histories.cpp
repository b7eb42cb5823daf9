#include <gtest/gtest.h>

#include <functional>
#include <limits>

#include "Fixtures.h"
#include "math/AffineFunction.h"
#include "math/Constant.h"
#include "math/SweptCurvesFunction.h"
#include "math/SweptValues.h"

namespace Nexel::Math {
namespace {

using Serialization::CMemDataObject;

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

CSweptValues MakeValues() {
    CSweptValues values;
    values.SetDefaultValue(-1);
    values.SetPointsCount(4);
    values.AddPoint(0, 10);
    values.AddPoint(1, 20);
    values.AddPoint(2, 30);
    return values;
}

TEST(Histories, RoomIsAPowerOfTwo) {
    for (const auto& [count, slots] : {std::pair{-3, 1}, {0, 1}, {1, 2}, {2, 2}, {3, 4}, {4, 4}, {1000, 1024}}) {
        CSweptValues values;
        values.SetPointsCount(count);
        EXPECT_EQ(values.GetSlotCount(), slots) << count;
    }
}

TEST(Histories, ValuesBetweenPoints) {
    const CSweptValues values = MakeValues();
    EXPECT_EQ(values.GetPointsPerSecond(), 1);
    const std::pair<double, double> points[] = {{0, 30},  {5, 30},    {-0.5, 25},   {-1, 20},   {-1.25, 17.5},
                                                {-2, 10}, {-2.5, -1}, {-1e300, -1}, {kNaN, -1}, {-1e-300, 30}};
    for (const auto& [x, value] : points)
        EXPECT_EQ(values.GetValue(x), value) << "at " << x;
}

TEST(Histories, OnePointAnswersForTheFutureOnly) {
    CSweptValues values;
    EXPECT_FALSE(values.AddPoint(0, 1)) << "no room yet";
    values.SetDefaultValue(7);
    EXPECT_EQ(values.GetValue(0), 7);
    values.SetPointsCount(4);
    EXPECT_FALSE(values.AddPoint(kNaN, 1));
    EXPECT_TRUE(values.AddPoint(5, 1));
    EXPECT_EQ(values.GetValue(0), 1);
    EXPECT_EQ(values.GetValue(-1e-9), 7);
    EXPECT_FALSE(values.AddPoint(5, 2));
    EXPECT_FALSE(values.AddPoint(kNaN, 2));
    EXPECT_EQ(values.GetValue(0), 1);
}

// The search starts at a guess from the mean rate, so uneven points and a full ring have to give the same line.
TEST(Histories, UnevenPointsInAFullRing) {
    CSweptValues values;
    values.SetPointsCount(64);
    const auto getTime = [](int i) { return i / 7 * 5.0 + i * 0.01; };
    for (int i = 0; i < 200; ++i)
        values.AddPoint(getTime(i), 3 * getTime(i));
    const double time = getTime(199);
    const double oldest = getTime(200 - 64);
    for (double x = oldest - time + 1e-6; x < 0; x += 0.003)
        ASSERT_NEAR(values.GetValue(x), 3 * (time + x), 1e-9) << "at " << x;
    EXPECT_EQ(values.GetValue(oldest - time - 1e-6), 0);

    values.SetCurrentTime(0);
    EXPECT_NEAR(values.GetValue(-1), 3 * (time - 1), 1e-9);
    EXPECT_TRUE(values.AddPoint(1, 0));
}

TEST(Histories, CurvesBetweenPoints) {
    const int before = CCountedFunction::alive;
    {
        CSweptCurvesFunction curves;
        EXPECT_EQ(curves.GetValue(0, 3), 0);
        curves.SetDefaultFunction(CConstantFunction(5));
        EXPECT_FALSE(curves.AddCurve(0, CCountedFunction(1)));
        curves.SetPointsCount(2);
        curves.AddCurve(-1, CCountedFunction(99));
        curves.AddCurve(0, CCountedFunction(1));
        curves.AddCurve(1, CCountedFunction(2));
        EXPECT_EQ(CCountedFunction::alive, before + 2);

        const std::unique_ptr<IBinaryFunction> clone(curves.Clone());
        curves.SetPointsCount(2);
        EXPECT_EQ(CCountedFunction::alive, before + 2);
        const std::pair<double, double> points[] = {{0, 6}, {-0.5, 4.5}, {-1, 3}, {-1.5, 5}};
        for (const auto& [x, value] : points)
            EXPECT_EQ(clone->GetValue(x, 3), value) << "at " << x;
    }
    EXPECT_EQ(CCountedFunction::alive, before);
}

TEST(Histories, ComeBackFromDocuments) {
    const std::unique_ptr<IFunction> values = WriteAndRead<IFunction>(MakeValues());
    ASSERT_TRUE(values);
    EXPECT_EQ(values->GetValue(-0.5), 25);
    EXPECT_EQ(values->GetValue(-9), -1);

    CSweptCurvesFunction recorded;
    recorded.SetPointsCount(4);
    recorded.SetDefaultFunction(CConstantFunction(5));
    recorded.AddCurve(0, CAffineFunction(1, 0));
    recorded.AddCurve(1, CAffineFunction(2, 0));
    const std::unique_ptr<IBinaryFunction> curves = WriteAndRead<IBinaryFunction>(recorded);
    ASSERT_TRUE(curves);
    EXPECT_EQ(curves->GetValue(-0.5, 3), 4.5);
    EXPECT_EQ(curves->GetValue(-9, 3), 5);
}

TEST(Histories, DamagedDocuments) {
    const struct {
        const char* what;
        std::function<void(CMemDataObject&)> damage;
        bool isRead;
        double value;
    } cases[] = {
        {"a point outside the ring", [](CMemDataObject& d) { d.WriteInt("currentIndex", 1 << 30); }, true, -1},
        {"more points than room", [](CMemDataObject& d) { d.WriteInt("pointsCount", 2000000000); }, true, -1},
        {"a mask of another ring", [](CMemDataObject& d) { d.WriteInt("mask", 7); }, false, 0},
        {"no times", [](CMemDataObject& d) { d.RemoveValue("times"); }, false, 0},
        {"an endless rate", [](CMemDataObject& d) { d.WriteDouble("pointsPerSecond", -1e300); }, true, 25},
    };
    for (const auto& [what, damage, isRead, value] : cases) {
        SCOPED_TRACE(what);
        CMemDataObject document;
        ASSERT_TRUE(MakeValues().Serialize(document));
        damage(document);
        CSweptValues values;
        EXPECT_EQ(values.DeSerialize(document), isRead);
        EXPECT_EQ(values.GetValue(-0.5), value);
        values.SetCurrentTime(3);
        values.AddPoint(4, 4);
    }
}

TEST(Histories, CurvesMissingFromADocumentAreZero) {
    CSweptCurvesFunction recorded;
    recorded.SetPointsCount(2);
    recorded.AddCurve(0, CCountedFunction(1));
    recorded.AddCurve(1, CAffineFunction(2, 0));
    CMemDataObject document;
    ASSERT_TRUE(recorded.Serialize(document));
    document.WriteObject("defaultValue", Serialization::CTypeSerializer(nullptr));

    // The counted function is of no registered class, so that the list cannot be read.
    CSweptCurvesFunction read;
    EXPECT_FALSE(read.DeSerialize(document));
    EXPECT_EQ(read.GetValue(-0.5, 3), 0);

    CMemDataObject list;
    list.WriteInt("valueCount", 2);
    list.WriteObject("value0", Serialization::CTypeSerializer(nullptr));
    const CAffineFunction line(2, 0);
    list.WriteObject("value1", Serialization::CTypeSerializer(&line));
    document.WriteObject("values", CMemDataObjectWriter(&list));
    EXPECT_TRUE(read.DeSerialize(document));
    EXPECT_EQ(read.GetValue(-0.5, 3), 3);
    EXPECT_EQ(read.GetValue(-5, 3), 0);
}

}
}
