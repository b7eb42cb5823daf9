#include "core/MemDataObject.h"
#include "core/ObjectFactory.h"
#include "filters/dynamics/AveragedHistogram.h"
#include "filters/dynamics/dBCompFunction.h"
#include "math/LUTFunction.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

using namespace Nexel::Audio::DSP;
using Functions::CdBCompFunction;
using Functions::CdBCompFunctionWithRange;
using Functions::SCompressionStage;
using Nexel::Math::IFunction;
using Nexel::Serialization::CMemDataObject;

TEST(CompFunction, BendsLevels) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    const SCompressionStage off{1, -20, 3, 6}, offBelow{1, -60, 10, 6};
    const struct {
        SCompressionStage up, down;
        double x, y;
    } cases[] = {
        {off, offBelow, -12.5, -12.5},
        {{0.25, -20}, offBelow, -10, -17.5},
        {{0.25, -20}, offBelow, -20, -20},
        {{0.25, -20}, offBelow, -30, -30},
        {{0.5, -20, 5}, offBelow, -25, -25},
        {{0.5, -20, 5}, offBelow, -20, -20.625},
        {{0.5, -20, 5}, offBelow, -15, -17.5},
        {{0, -20, 0, 6}, offBelow, 0, -6},
        {{nan, -20}, {nan, -60}, -10, -10},
        {off, {2, -60}, -70, -80},
        {off, {2, -60, 0, 6}, -70, -76},
        {off, {0, -60, 10}, -60, -57.5},
        // The upper stage sees what the lower one made of the level.
        {{0.5, -20}, {2, -10}, -15, -20},
    };
    for (const auto& test : cases) {
        CdBCompFunctionWithRange function;
        function.up = test.up;
        function.down = test.down;
        EXPECT_NEAR(function.GetValue(test.x), test.y, 1e-12) << test.x;
    }
}

TEST(CompFunction, IsStoredAndCreatedByItsIdentifier) {
    CdBCompFunctionWithRange source;
    source.up = {0.3, -18, 4, 12};
    source.down = {3, -50, 2, 20};
    CMemDataObject document;
    EXPECT_TRUE(source.Serialize(document));

    const auto copy = Nexel::Runtime::CreateObjectAs<IFunction>(source.GetTypeId());
    ASSERT_TRUE(copy);
    EXPECT_TRUE(copy->DeSerialize(document));
    for (double x = -80; x < 20; x += 3)
        EXPECT_EQ(copy->GetValue(x), source.GetValue(x));

    // A missing range means no limit, and a document that is not whole.
    document.RemoveValue("upRange");
    EXPECT_FALSE(source.DeSerialize(document));
    EXPECT_EQ(source.up.range, 10000);
    EXPECT_EQ(source.down.range, 20);

    EXPECT_TRUE(Nexel::Runtime::CreateObjectAs<IFunction>("{786E41D7-56B5-436c-B1C9-50074C7ECB42}"));
}

namespace {

using CHistogram = Algorithm::TAveragedHistogram<Nexel::Math::CFloatSplineTable>;

}

TEST(AveragedHistogram, SortsValuesIntoBins) {
    const struct {
        float value;
        int bin;
    } cases[] = {{-60, 0}, {-59.9f, 0}, {-59.875f, 1}, {0, 240}, {60, 480}, {100, 480}, {-1000, 0}, {std::nanf(""), 0}};
    for (const auto& test : cases) {
        CHistogram histogram(481, -60, 60);
        histogram.Add(test.value);
        histogram.Update();
        for (int i = 0; i < 481; ++i)
            EXPECT_EQ(histogram.GetTable().GetValues()[i], i == test.bin ? 1.0f : 0.0f) << test.value;
    }
}

TEST(AveragedHistogram, ForgetsSlowly) {
    // 1000 s at 192 kHz: a single-precision factor would be exactly 1 and count nothing.
    for (double length : {100.0, 192e6}) {
        const double f = std::pow(10, -1 / length);
        CHistogram histogram(481, -60, 60);
        histogram.SetLength(length);
        histogram.Add(-10);
        for (int i = 0; i < 70; ++i)
            histogram.Add(5);
        histogram.Update();
        for (int i = 0; i < 30; ++i)
            histogram.Add(5);
        histogram.Update();
        const float* bins = histogram.GetTable().GetValues();
        EXPECT_NEAR(bins[200] / ((1 - f) * std::pow(f, 100)), 1, 1e-6);
        EXPECT_NEAR(bins[260] / (1 - std::pow(f, 100)), 1, 1e-6);
        EXPECT_NEAR(histogram.GetScale() * bins[260], 1, 1e-6);

        histogram.Clear();
        histogram.Update();
        EXPECT_EQ(histogram.GetScale(), 0);
    }
}
