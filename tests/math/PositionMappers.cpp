#include <gtest/gtest.h>

#include <limits>
#include <memory>

#include "math/PositionMappers.h"
#include "math/ValueType.h"

namespace Nexel::DataModel::Objects {
namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

TEST(ValueTypes, ConstrainWithoutClamping) {
    const struct {
        double value, min, max;
        int valueType;
        double expected;
    } cases[] = {
        {0.5, 0, 1, kTwoState, 0},  {0.5000001, 0, 1, kTwoState, 1}, {-3, 0, 1, kTrigger, 0},    {kNaN, 2, 4, kTrigger, 2},
        {2.5, 0, 10, kInteger, 3},  {-0.5, 0, 10, kInteger, -1},     {7.49, 0, 10, kInteger, 7}, {15, 0, 10, kInteger, 15},
        {kNaN, 0, 10, kInteger, 0}, {15.25, 0, 10, kReal, 15.25},    {15.25, 0, 10, -7, 15.25},
    };
    for (const auto& [value, min, max, valueType, expected] : cases) {
        EXPECT_EQ(ApplyValueType(value, min, max, valueType), expected) << value << " as " << valueType;
    }
}

TEST(ValueTypes, SignificantDigits) {
    const struct {
        double value;
        int digits;
        double expected;
    } cases[] = {{0, 3, 0},         {-1234.5, 3, -1230}, {0.98765, 3, 0.988}, {0.123, 2, 0.12},
                 {0.0123, 2, 0.01}, {1234.5, 0, 1235},   {kNaN, 3, 0}};
    for (const auto& [value, digits, expected] : cases)
        EXPECT_DOUBLE_EQ(RoundToSignificantDigits(value, digits), expected);
}

TEST(PositionMappers, BothWays) {
    const CLinearPositionMapper linear(kReal, 0, 10), integer(kInteger, 0, 10), state(kTwoState, 0, 1), point(kReal, 3, 3);
    const CLogPositionMapper logarithmic(kReal, 20, 20000), fromZero(kReal, 0, 100);
    const struct {
        const char* what;
        const IParamPositionMapper& mapper;
        double value, position, valueBack;
    } cases[] = {
        {"linear", linear, 2.5, 0.25, 2.5},
        {"linear beyond its range", linear, 12, 1.2, 12},
        {"integer", integer, 2.5, 0.3, 3},
        {"the middle of two states", state, 0.5, 0, 0},
        {"two states", state, 0.51, 1, 1},
        {"no range", point, 3, 0, 3},
        {"lowest frequency", logarithmic, 20, 0, 20},
        {"middle frequency", logarithmic, 632.4555320336759, 0.5, 632.4555320336759},
        {"from zero, below the end", fromZero, 50, 0, 0},
        {"from zero, at the end", fromZero, 100, 1, 100},
    };
    for (const auto& [what, mapper, value, position, valueBack] : cases) {
        EXPECT_NEAR(mapper.ValueToPosition(value), position, 1e-14) << what;
        EXPECT_NEAR(mapper.PositionToValue(mapper.ValueToPosition(value)), valueBack, 1e-11) << what;
    }
}

TEST(PositionMappers, ClonesKeepTheirRange) {
    CLogPositionMapper mapper(kReal, 1, 100);
    const std::unique_ptr<IParamPositionMapper> clone(mapper.Clone());
    mapper.SetMax(10000);
    EXPECT_NEAR(mapper.ValueToPosition(10), 0.25, 1e-14);
    EXPECT_NEAR(clone->ValueToPosition(10), 0.5, 1e-14);
}

}
}
