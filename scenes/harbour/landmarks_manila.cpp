#include "scenes/harbour/landmark.h"

using namespace SimMath;

// A long white front with a wing of two pavilions under tiled roofs.
void seaside_hotel(const Landmark& l)
{
    constexpr Color CREAM{0.96f, 0.886f, 0.692f};
    const glm::dmat3 straight(1);
    l.storeys({0, 34, -23}, {30, 78, 111}, CREAM);
    for (double side : {-1.0, 1.0}) {
        Batch& bands = l.solid(l.STONE);
        for (int j = 0; j < 17; ++j)
            bands.box({15.5 * side, 11 + 3.8 * j, -23}, {2, 1.32, 111}, straight, false);
        Batch& pilasters = l.solid(l.TRIM);
        for (int j = 0; j < 8; ++j)
            pilasters.box({16 * side, 42, -76 + 15.0 * j}, {1.5, 64, 1.55}, straight, false);
    }
    l.solid(l.TRIM).bbox({0, 74, -23}, {35, 4, 113}, 1.1);
    for (double z : {45.1, 81.0}) {
        l.storeys({0, 8, z}, {104, 27, 25}, CREAM);
        l.solid(l.TILE).bbox({0, 23, z}, {108, 7, 30}, 3.2);
    }
    l.solid(l.STONE).bbox({0, 6, 0}, {94, 29, 104}, 2, straight, false);
}

void cathedral(const Landmark& l)
{
    constexpr double DOME = 12, HIGH = 14, FOOT = 32;  // m: its radius and height, where it begins
    const glm::dmat3 straight(1);
    Batch& walls = l.solid(l.STONE);
    walls.box({0, 6, 0}, {32, 27, 78}, straight, false);
    walls.box({0, 6, -15}, {55, 28, 23}, straight, false);
    walls.cyl({0, 20, -15}, {0, FOOT, -15}, 13, 12, 16, false);
    for (double end : {-39.0, 39.0})
        walls.tri({-16, 19.5, end}, {16, 19.5, end}, {0, 25.3, end}, {0, 0, end});
    const dvec3 tower{-23, 0, 33};
    walls.box(tower + dvec3(0, 18.5, 0), {13, 50, 13}, straight, false);
    for (double y : {28.0, 36.0, 43.5}) walls.box(tower + dvec3(0, y, 0), {14.2, 2, 14.2});
    walls.bar(tower + dvec3(0, 57, 0), tower + dvec3(0, 62, 0), 0.6);
    walls.bar(tower + dvec3(-2, 60, 0), tower + dvec3(2, 60, 0), 0.6);

    Batch& roofs = l.solid(l.COPPER);
    for (double side : {-1.0, 1.0}) roofs.box({8 * side, 22, 0}, {19, 1.4, 79}, turn_z(-0.36 * side));
    for (int j = 0; j < 6; ++j) {
        const double low = j * PI / 12, high = low + PI / 12;
        roofs.cyl({0, FOOT + HIGH * std::sin(low), -15}, {0, FOOT + HIGH * std::sin(high), -15},
            DOME * std::cos(low), std::max(0.3, DOME * std::cos(high)), 16, false);
    }
    roofs.cyl({0, 45, -15}, {0, 52, -15}, 2, 1, 8);
    roofs.cyl(tower + dvec3(0, 44, 0), tower + dvec3(0, 58, 0), 6, 0.5, 8);
}

void finned_tower(const Landmark& l)
{
    l.storeys({0, 72, 0}, {39, 157, 42}, {0.783f, 0.7f, 0.618f});
    Batch& stone = l.solid(l.STONE);
    for (double x : {-20.0, 20.0})
        for (double z : {-20.0, -8.0, 8.0, 20.0}) stone.box({x, 76, z}, {3, 152, 2}, glm::dmat3(1), false);
    for (int j = 0; j < 4; ++j) stone.box({0, 151 + 4.0 * j, 0}, {40.0 - 8 * j, 5, 43.0 - 8 * j});
    l.solid(l.BRONZE).cyl({0, 165, 0}, {0, 168, 0}, 8, 1, 8);
}
