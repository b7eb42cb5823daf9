#include <gtest/gtest.h>

#include "core/RandomGenerator.h"

using namespace Nexel::Core;

TEST(RandomGenerator, IsTheStandardTwister) {
    CRandomGenerator random;
    random.Seed(5489);
    EXPECT_EQ(random.Next(), 3499211612u);
    EXPECT_EQ(random.Next(), 581869302u);
    for (int i = 2; i < 9999; ++i)
        random.Next();
    EXPECT_EQ(random.Next(), 4123659995u);
}

TEST(RandomGenerator, StaysInItsRanges) {
    CRandomGenerator random;
    random.Seed(1);
    CRandomGenerator same = random;
    for (int i = 0; i < 10000; ++i) {
        const std::uint32_t integer = random.GetInt(10, 20);
        EXPECT_TRUE(integer >= 10 && integer < 20);
        EXPECT_EQ(same.GetInt(10, 20), integer);
        const double real = random.GetDouble(-1.0, 1.0);
        EXPECT_TRUE(real >= -1.0 && real <= 1.0);
        EXPECT_EQ(same.GetDouble(-1.0, 1.0), real);
        const float single = random.GetFloat(2.0f, 3.0f);
        EXPECT_TRUE(single >= 2.0f && single <= 3.0f);
        same.Next();
    }
    EXPECT_EQ(random.GetInt(7, 7), 7u);
}
