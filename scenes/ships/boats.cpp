#include "scenes/ships/boats.h"
#include "engine/mesh/outlines.h"

using glm::dvec3;

void boat_hull(Batch& b, double length, double beam, double height, bool canopy)
{
    constexpr double stations[][2] = {
        // along the boat, fullness
        {-0.5, 0.05},
        {-0.46, 0.45},
        {-0.36, 0.8},
        {-0.15, 1},
        {0.2, 1},
        {0.4, 0.9},
        {0.48, 0.6},
        {0.5, 0.08},
    };
    std::vector<Ring> rings;
    for (auto [z, full] : stations) {
        if (b.coarse && (z == -0.46 || z == -0.15 || z == 0.48)) continue;
        rings.push_back(ellipse_xy(z * length, beam / 2 * full, height * (canopy ? 0.62 : 0.2) * full,
            b.coarse ? 6 : 10, 0, canopy ? 0.75 : 2.2));
    }
    b.loft(rings, true, true);
    if (canopy) b.box({0, 0.62 * height, 0.26 * length}, {0.42 * beam, 0.3 * height, 0.16 * length});
}
