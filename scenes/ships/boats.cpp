/*
 * Shapes simple boats by lofting a skin over elliptical cross-sections, and hangs a mirrored pair
 * of them from davits. davit_boats shifts the origin of two batches to the boat, has boat_hull
 * draw there, then resets them and draws the davits in the ship's own coordinates. The batch for
 * thin lines isn't shifted at all.
 */
#include "scenes/ships/boats.h"
#include "engine/mesh/outlines.h"

using glm::dvec3;
using namespace Palette;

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
        // Coarse batches skip three of the eight sections and use 6 points a ring instead of 10.
        // Both ends stay, so the length is unchanged. The exact comparison works because the same
        // literals stand in the table.
        if (b.coarse && (z == -0.46 || z == -0.15 || z == 0.48)) continue;
        rings.push_back(ellipse_xy(z * length, beam / 2 * full, height * (canopy ? 0.62 : 0.2) * full,
            b.coarse ? 6 : 10, 0, canopy ? 0.75 : 2.2));
    }
    b.loft(rings, true, true);
    if (canopy) b.box({0, 0.62 * height, 0.26 * length}, {0.42 * beam, 0.3 * height, 0.16 * length});
}

void davit_boats(Slipway& s, dvec3 at, double length)
{
    Batch &b = s.structure, &fit = s.fittings, &lines = s.lines;
    // The size follows from the length alone: 8 m gives a beam of 2.72 and a height of 2.88.
    double beam = 0.34 * length, height = 0.36 * length, deck = at.y - 1.8;
    for (double side : {-1.0, 1.0}) {
        const dvec3 boat{at.x * side, at.y, at.z};
        b.xf.position = fit.xf.position = boat;
        b.col = ORANGE, boat_hull(b, length, beam, height);
        fit.col = {0.05f, 0.06f, 0.07f};
        fit.box({0, 0.68 * height, 0.175 * length}, {0.34 * beam, 0.12 * height, 0.02});
        fit.col = ENAMEL;  // fender and grab line
        for (double u : {-1.0, 1.0}) fit.box({0.49 * beam * u, 0, 0.03 * length}, {0.08, 0.14, 0.6 * length});
        // Must come before the davits, whose points already include the boat's place and would be
        // shifted twice.
        b.xf = fit.xf = {};
        for (double end : {-0.4, 0.4}) {
            double z = at.z + end * length;
            // The foot stands 0.35 m inboard of the boat's side: with at.x 10 and a beam of 2.72
            // that is 8.29. Multiplying by side mirrors it to port.
            dvec3 foot{(at.x - 0.5 * beam - 0.35) * side, deck, z}, knee = foot + dvec3(0.1 * side, 3.3, 0),
                                                                    head{at.x * side, deck + 4.3, z};
            b.col = ENAMEL, b.bar(foot, knee, 0.3), b.bar(knee, head, 0.26);
            fit.col = ENAMEL, fit.box(foot + dvec3(0, 0.3, 0), {0.5, 0.6, 0.7});
            fit.bar(foot + dvec3(0, 1.1, 0), {boat.x, deck + 0.9, z}, 0.16);  // its cradle
            lines.col = {0.1f, 0.1f, 0.1f}, lines.line(head, {boat.x, at.y + 0.5 * height, z}, 0.05);
        }
    }
}
