#include "base/sim_math.h"
#include "scenes/instruments/gyro_look.h"
#include <gtest/gtest.h>

using SimMath::DEG;

namespace {

constexpr double G = 9.81;

// Held upright, then tilted so far back.
dvec3 gravity(double tilt)
{
    return {0, -G * std::cos(tilt * DEG), G * std::sin(tilt * DEG)};
}

GyroLook after(double seconds, dvec3 rates, dvec3 down, double sens = 0.5, double dt = 0.01)
{
    GyroLook look;
    look.enabled = true, look.sens = sens;
    look.recenter(gravity(0));
    for (int i = 0; i < int(std::lround(seconds / dt)); ++i) look.step(rates, down, dt, false);
    for (int i = 0; i < 1000; ++i) look.step({}, down, 0.01, false);
    return look;
}

}

TEST(GyroLook, TurnsWithThePhoneAndNeverCreeps)
{
    const double degrees = (0.1 - 0.02) / DEG;
    EXPECT_EQ(after(60, {0, 0.015, 0}, gravity(0)).yaw, 0);
    EXPECT_NEAR(after(1, {0, -0.1, 0}, gravity(0)).yaw, degrees, 0.01);
    EXPECT_NEAR(after(1, {0, -0.1, 0}, gravity(0), 1).yaw, 2 * degrees, 0.01);
    EXPECT_NEAR(after(1, {0, -0.1, 0}, gravity(0), 0).yaw, degrees / 2, 0.01);
    EXPECT_NEAR(after(0.5, {0, -0.1, 0}, gravity(0), 0.5, 0.5).yaw, degrees / 10, 0.01)
        << "a frame that hung";
}

TEST(GyroLook, SettlesWhereThePhoneIsTilted)
{
    EXPECT_NEAR(after(3, {0.5, 0, 0}, gravity(10)).pitch, 10, 0.5) << "whatever the gyroscope summed up";
    EXPECT_NEAR(after(6, {}, gravity(80)).pitch, 40, 0.01);
    EXPECT_NEAR(after(1, {0.1, 0, 0}, {}).pitch, (0.1 - 0.02) / DEG, 0.01)
        << "no gravity: the gyroscope alone";
}

TEST(GyroLook, RestsWhileOff)
{
    GyroLook look;
    look.step({0, 1, 0}, gravity(0), 0.1, false);
    EXPECT_EQ(look.yaw, 0);
    EXPECT_FALSE(GyroLook::sensor_available(false, {0, 1, 0}, gravity(0)));
    EXPECT_TRUE(GyroLook::sensor_available(true, {}, gravity(0)));
}
