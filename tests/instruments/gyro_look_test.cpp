#include "base/random.h"
#include "base/sim_math.h"
#include "engine/platform/phone.h"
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
}

// As the sensors of a phone held sideways give it, sixty times a second: a hand that trembles, a head that
// turns 60 degrees to starboard and back, looks up by 15, and rests.
TEST(GyroLook, FollowsAHandThatTrembles)
{
    constexpr double STEP = 1 / 60.;
    for (int quarters : {1, 3}) {  // either side up
        GyroLook look;
        look.enabled = true;
        Random random(7);
        double yaw = 0, pitch = 0, time = 0;
        const auto hold = [&](double seconds, double to_yaw, double to_pitch) {
            const double yaw_rate = (to_yaw - yaw) / seconds, pitch_rate = (to_pitch - pitch) / seconds;
            for (double t = 0; t < seconds - 1e-9; t += STEP, time += STEP) {
                yaw += yaw_rate * STEP, pitch += pitch_rate * STEP;
                const double tremble = 0.015 * std::sin(2 * SimMath::PI * 8 * time);  // rad/s
                const double p = pitch * DEG;
                // To the screen's right, up and to the eye
                const dvec3 up{0, std::cos(p), -std::sin(p)};
                dvec3 rates = dvec3(pitch_rate * DEG, 0, 0) - up * (yaw_rate * DEG) + dvec3(tremble);
                dvec3 force = up * G
                    + dvec3(random.real(-0.15, 0.15), random.real(-0.15, 0.15), random.real(-0.15, 0.15));
                for (int i = 0; i < quarters; ++i)
                    rates = {rates.y, -rates.x, rates.z}, force = {force.y, -force.x, force.z};
                const Phone::Motion held = Phone::as_held(rates, force, quarters);
                look.step(held.rates, held.gravity, STEP, false);
            }
        };
        hold(5, 0, 0);
        EXPECT_NEAR(look.yaw, 0, 0.2) << "a trembling hand turns nothing";
        hold(1.5, 60, 0), hold(1, 60, 0);
        EXPECT_NEAR(look.yaw, 58, 2.5);
        hold(1.5, 0, 0), hold(1, 0, 0);
        EXPECT_NEAR(look.yaw, 0, 1);
        hold(1, 0, 15), hold(4, 0, 15);
        EXPECT_NEAR(look.pitch, 15, 1);
        hold(60, 0, 15);
        EXPECT_NEAR(look.yaw, 0, 1) << "nor does it creep in a minute";
    }
}
