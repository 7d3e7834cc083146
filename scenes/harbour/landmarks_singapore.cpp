#include "scenes/harbour/landmark.h"

using namespace SimMath;

namespace {

// A deck like a ship's hull, sharp at both ends, from x0 to x1; its ends rise by `up`.
void hull(Batch& b, double x0, double x1, double half, double bottom, double top, double up, double z)
{
    std::vector<Ring> rings;
    for (double f : {-1.0, -0.94, -0.8, -0.55, 0.0, 0.55, 0.8, 0.94, 1.0}) {
        const double x = std::lerp(x0, x1, (f + 1) / 2), fine = f * f * f * f;
        const double w = half * std::sqrt(std::max(1 - fine, 0.01)), low = bottom + up * fine;
        rings.push_back({{x, top, z - w}, {x, std::lerp(low, top, 0.45), z - 0.96 * w}, {x, low, z - 0.6 * w},
            {x, low, z + 0.6 * w}, {x, std::lerp(low, top, 0.45), z + 0.96 * w}, {x, top, z + w}});
    }
    b.loft(rings, true, true);
}

}

// Three towers, each of an upright leg and one that leans against it, and a park on top of all three.
void sky_park_hotel(const Landmark& l)
{
    l.solid(l.STONE).bbox({0, -9, 0}, {294, 42, 73}, 3, glm::dmat3(1), false);
    for (double x : {-98.0, 0.0, 98.0}) {
        const double z = 0.049 * std::abs(x), lean = 5.3 / 45;
        l.storeys({x, 101, z - 6}, {68, 194, 20}, l.GLASS);
        const glm::dmat3 leaning{1, 0, 0, 0, 1, -lean, 0, 0, 1};
        l.storeys({x, 103, z + 15}, {68, 181, 18}, l.GLASS.lit(0.09), leaning);
        for (double side : {-34.0, 34.0}) {
            l.solid(l.STONE).box({x + side, 103, z - 5}, {2.4, 194, 21}, glm::dmat3(1), false);
            l.solid(l.TRIM).box({x + side, 103, z + 15}, {2, 181, 18.7}, leaning, false);
        }
    }
    hull(l.solid(l.SLATE), -144, 192, 19.5, 192, 203, 6, 1.7);
    hull(l.solid(l.TRIM), -146, 194, 20.5, 202, 206, 1, 1.7);
    l.solid({0.15f, 0.31f, 0.18f}).bbox({30, 206.9, 1}, {285, 2.4, 24}, 0.9, glm::dmat3(1), false);
    for (double x : {-89.0, -16.0, 75.0})
        l.solid(l.STONE).bbox({x, 209, 1}, {41, 6, 19}, 1.5, glm::dmat3(1), false);
}

void observation_wheel(const Landmark& l)
{
    constexpr double HUB = Wheel::HUB;
    l.solid(l.STONE).bbox({0, -13, 0}, {170, 45, 77}, 3, glm::dmat3(1), false);
    Batch& b = l.solid(l.TRIM);
    for (double x : {-30.0, 30.0})
        for (double side : {-1.0, 1.0}) b.cyl({x, 5, 23 * side}, {0, HUB, 8 * side}, 2.3, 1.65, 8, false);
    b.cyl({0, HUB, -13}, {0, HUB, 13}, 4, 4, 12);
    l.yard.wheel = Wheel(l.yard, l.at * Pose{glm::dmat3(1), {0, HUB, 0}});
}

void stepped_tower(const Landmark& l)
{
    l.storeys({0, 126, 0}, {43, 270, 43}, l.SLATE);
    l.storeys({0, 260, 0}, {37, 17, 35}, l.SLATE);
    Batch& columns = l.solid(l.TRIM);
    for (double x : {-21.0, 21.0})
        for (double z : {-21.0, 21.0}) columns.box({x, 131, z}, {4, 264, 4}, glm::dmat3(1), false);
    Batch& crown = l.solid(l.STONE);
    for (int i = 0; i < 5; ++i) crown.box({-4.0 * i, 262 + 3.5 * i, 0}, {43.0 - 8 * i, 5, 43});
}
