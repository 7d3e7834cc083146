#include "base/hash.h"
#include "base/random.h"
#include "base/same_math.h"
#include "base/sim_math.h"
#include <gtest/gtest.h>

TEST(SimMath, AnglesWrap)
{
    EXPECT_EQ(SimMath::norm360(-90), 270);
    EXPECT_EQ(SimMath::norm360(720), 0);
    EXPECT_EQ(SimMath::norm360(-1e-18), 0);
    EXPECT_EQ(SimMath::ang_diff(350, 10), 20);
    EXPECT_EQ(SimMath::ang_diff(10, 350), -20);
    EXPECT_EQ(SimMath::ang_diff(0, 180), 180);
    EXPECT_NEAR(SimMath::course_of(SimMath::vec_from_course(237, 12)), 237, 1e-9);
}

TEST(SimMath, RelativeWindComesOverTheBow)
{
    struct Case {
        double from, speed, heading;
        dvec2 ground;
        double angle, felt;
    };
    const Case cases[] = {
        {0, 0, 0, {0, 10}, 0, 10},  // her own way in still air
        {90, 20, 0, {0, 0}, 90, 20}, {90, 20, 270, {0, 0}, 180, 20},
        {180, 10, 0, {0, 10.04}, 0, 0},  // runs with it
    };
    for (const Case& c : cases) {
        auto wind = SimMath::relative_wind(c.from, c.speed, c.heading, c.ground);
        EXPECT_NEAR(SimMath::ang_diff(c.angle, wind.angle), 0, 1e-9);
        EXPECT_NEAR(wind.speed, c.felt, 1e-9);
    }
}

// These numbers seed stored ports and days: they hold on every machine and for good.
TEST(Random, SameNumbersEverywhere)
{
    Random r{7};
    EXPECT_EQ(r.u32(), 759666674u);
    EXPECT_EQ(fnv1a(""), 2166136261u);
    EXPECT_EQ(fnv1a("TARNE-DAILY-1-2030-12-25"), 1869432757u);
}

TEST(Random, DrawsWithinItsRange)
{
    Random r{1};
    int seen[7] = {};
    double sum = 0, squares = 0;
    for (int i = 0; i < 60000; ++i) {
        int n = r.range(-3, 3);
        ASSERT_TRUE(n >= -3 && n <= 3);
        ++seen[n + 3];
        double g = r.gauss(5, 2);
        sum += g, squares += (g - 5) * (g - 5);
    }
    for (int n : seen) EXPECT_NEAR(n, 60000 / 7, 400);
    EXPECT_NEAR(sum / 60000, 5, 0.05);
    EXPECT_NEAR(squares / 60000, 4, 0.1);
}

TEST(Same, AgreesWithTheStandardLibrary)
{
    for (double x = -40; x < 40; x += 0.37) {
        EXPECT_NEAR(Same::sin(x), std::sin(x), 2e-14) << x;
        EXPECT_NEAR(Same::cos(x), std::cos(x), 2e-14) << x;
        EXPECT_NEAR(Same::exp(x) / std::exp(x), 1, 2e-14) << x;
        EXPECT_NEAR(Same::atan2(x, 3), std::atan2(x, 3), 2e-14) << x;
        EXPECT_NEAR(Same::atan2(x, -3), std::atan2(x, -3), 2e-14) << x;
        EXPECT_NEAR(Same::log(x + 41), std::log(x + 41), 2e-14) << x;
    }
    EXPECT_NEAR(Same::pow(2, 0.5), std::sqrt(2), 1e-14);
}
