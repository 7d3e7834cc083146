#include "base/color.h"
#include <gtest/gtest.h>

TEST(Color, BytesStandInMemoryOrderAndAreClamped)
{
    EXPECT_EQ(rgba8(hex(0x102839)), 0xff392810u);
    EXPECT_EQ(rgba8({2, -1, 0.5f, 0}), 0x008000ffu);
}

TEST(Color, LinearAndBack)
{
    for (float v : {0.f, 0.02f, 0.2f, 0.735f, 1.f}) EXPECT_NEAR(srgb(linear({v, v, v})).g, v, 1e-5);
    EXPECT_NEAR(linear({0.5f, 0, 0}).r, 0.214, 1e-3);
}
