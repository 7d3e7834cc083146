#include "base/sim_math.h"
#include "scenes/world/camera.h"
#include <gtest/gtest.h>

namespace {

constexpr EyePlaces SHIP{.bridge = {0, 25, 80}, .wing = {17, 25, 82}, .length = 225, .beam = 32};

double orbit_distance(double dist, double yaw)
{
    Outlook o{.from = Outlook::From::orbit, .orbit_yaw = yaw, .orbit_dist = dist};
    OwnFrames own{.follow = 0};
    return glm::length(camera_at(o, own, SHIP).pose.position - glm::dvec3(0, 12, 0));
}

}

TEST(CameraPlaces, OrbitStaysOutsideTheShip)
{
    EXPECT_NEAR(orbit_distance(100, 0), (0.51 * 225 + 6) / std::cos(14 * SimMath::DEG), 0.1);
    EXPECT_NEAR(orbit_distance(100, 90), 100, 1e-6);
    EXPECT_NEAR(orbit_distance(210, 0), 210, 1e-6);
}

TEST(CameraPlaces, LensesAndWings)
{
    Outlook o;
    o.lens = 2;
    EXPECT_NEAR(camera_at(o, {}, SHIP).fov, 33.4, 0.1);
    o.raise_glasses(true);
    EXPECT_EQ(camera_at(o, {}, SHIP).fov, 7);
    EXPECT_EQ(o.highest(), 80);
    EXPECT_EQ(o.pitch, -0.4) << "the horizon";
    EXPECT_GT(camera_at(o, {}, SHIP).pose.position.x, 0.4) << "half a foremast, and who is right ahead";
    o.raise_glasses(false);
    o.turn(0, 35);
    o.raise_glasses(true);
    EXPECT_GT(o.pitch, 20) << "he looks at a star";
    o.go(Outlook::From::orbit);
    EXPECT_EQ(camera_at(o, {}, SHIP).fov, 62);
    EXPECT_EQ(o.highest(), 30);

    Outlook port;
    port.go(Outlook::From::wing);
    EXPECT_EQ(port.yaw, 18);
    EXPECT_EQ(port.highest(), 80) << "where the sun stands at noon";
    port.yaw = 30;
    port.to_wing(-1);
    EXPECT_EQ(port.yaw, -30);  // mirrored with the wing
    EXPECT_EQ(camera_at(port, {}, SHIP).pose.position.x, -17);
    port.yaw = -20, port.pitch = -30;
    EXPECT_LT(camera_at(port, {}, SHIP).pose.position.x, -18) << "over the rail: her side, the quay";
    port.yaw = 20;
    EXPECT_EQ(camera_at(port, {}, SHIP).pose.position.x, -17);

    port.raise_glasses(true);
    port.look_aft();
    EXPECT_EQ(port.yaw, -160);
    EXPECT_EQ(port.pitch, -0.4) << "through the glasses the sea beside her is all foam";
}

TEST(CameraPlaces, GlassesStayOnTheHorizonInAGale)
{
    OwnFrames rolling;
    rolling.moving.basis = turn_z(20 * SimMath::DEG);
    Outlook abeam{.from = Outlook::From::wing, .yaw = 90, .pitch = 0};
    const auto up = [&] { return -camera_at(abeam, rolling, SHIP).pose.basis[2].y; };
    EXPECT_NEAR(std::abs(up()), std::sin(20 * SimMath::DEG), 1e-6);
    abeam.glasses = true;
    EXPECT_NEAR(std::abs(up()), std::sin(2 * SimMath::DEG), 1e-6);
}
