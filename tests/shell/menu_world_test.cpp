#include "scenes/shell/menu_world.h"
#include <gtest/gtest.h>

// From every side she stands in the part of the view that the menu leaves free.
TEST(MenuWorld, ShowsTheWholeShip)
{
    const double half = std::tan(20 * SimMath::DEG);
    for (ShipSize ship : {ShipSize{225, 32.26, false}, {320, 60, false}, {230, 32.2, true}})
        for (double aspect : {0.55, 1., 1.78, 2.22, 2.65})
            for (double wide : {0., 1.})
                for (int step = 0; step < 24; ++step) {
                    const dvec2 orbit = orbit_at(step * SimMath::PI / 12);
                    const OrbitShot shot = frame_ship(ship, orbit.x, orbit.y, aspect, wide);
                    const double a = shot.yaw * SimMath::DEG, p = shot.pitch * SimMath::DEG;
                    const glm::dvec3 z{std::sin(a) * std::cos(p), std::sin(p), std::cos(a) * std::cos(p)};
                    const glm::dvec3 x = glm::normalize(glm::cross(glm::dvec3(0, 1, 0), z));
                    const glm::dvec3 eye = z * shot.dist + x * shot.shift.x + glm::cross(z, x) * shot.shift.y;
                    for (const glm::dvec3& point : outline(ship)) {
                        const glm::dvec3 d = point - eye;
                        const double depth = -dot(d, z), across = dot(d, x) / depth / half / aspect,
                                     up = dot(d, glm::cross(z, x)) / depth / half;
                        ASSERT_GT(depth, 20);
                        ASSERT_TRUE(across > (wide ? -0.91 : -0.28) && across < 0.95) << across;
                        ASSERT_TRUE(std::abs(up) < 0.78) << up;
                    }
                }
}
