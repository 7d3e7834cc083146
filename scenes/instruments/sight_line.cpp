#include "scenes/instruments/sight_line.h"
#include <fmt/format.h>
#include <glm/geometric.hpp>

using namespace SimMath;

Sighted find_target(const SightLine& sight, const Contacts& ships)
{
    constexpr double TOLERANCE = 1.2;  // degrees beside her
    constexpr double HOUSE = 6;        // degrees past the bow or stern line that the wheelhouse leaves free

    Sighted best{.why = "No vessel on the sight line — lay the sight on her and try again."};
    double nearest = 360;
    for (const Contact& ship : ships) {
        const dvec2 way = ship.pos - sight.eye;
        const double range = length(way);
        if (range * NM < 1) continue;
        const double bearing = course_of(way);
        const double off = std::abs(ang_diff(sight.bearing, bearing));
        if (off > TOLERANCE + std::atan(0.5 * ship.length_m / (range * NM)) / DEG) continue;
        if (sight.vis_nm > 0 && range > sight.vis_nm)
            best.why = "Not in sight: in this visibility she is a radar contact only — no visual bearing.";
        else if (sight.wing * ang_diff(sight.hdg, bearing) < -HOUSE)
            best.why = fmt::format("The wheelhouse is in the way — cross to the {} wing to take her bearing.",
                sight.wing > 0 ? "port" : "starboard");
        else if (off < nearest)
            nearest = off, best.ship = &ship, best.bearing = bearing, best.range = range;
    }
    return best;
}
