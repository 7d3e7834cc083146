#include "scenes/instruments/sight_line.h"
#include "sim/crew/lookout.h"
#include <algorithm>
#include <fmt/format.h>
#include <glm/geometric.hpp>

using namespace SimMath;

namespace {

// How steeply one looks up to what stands so high, so far away, on the round earth.
double rise(const SightLine& sight, double height, double range)
{
    constexpr double BENDS = 15e6;  // m, twice her radius and the air's refraction
    return (height - sight.height) / range - range / BENDS;
}

double rise(const SightLine& sight, const Contact& her)
{
    return rise(sight, Lookout::top_m(her.length_m), distance(her.pos, sight.eye) * NM);
}

bool behind_land(const SightLine& sight, const Contact& her)
{
    constexpr double STEP = 60, TREES = 10;  // m
    if (!sight.port) return false;
    const double range = distance(her.pos, sight.eye) * NM, up = rise(sight, her);
    for (double m = STEP; m < range - STEP; m += STEP) {
        const dvec2 ground = mix(sight.eye, her.pos, m / range) * NM;
        if (sight.port->is_land(ground) && rise(sight, sight.port->ground_y(ground) + TREES, m) > up)
            return true;
    }
    return false;
}

bool too_far(const SightLine& sight, const Contact& her, dvec2 way)
{
    const double larger = sight.glasses ? 7 : 2;  // 2: who looks for her makes out more than the lookout
    return length(way) > Lookout::sight_range_nm(her.length_m, sight.tod, sight.vis_nm,
               off_bow(her.hdg, -way), her.status, sight.height, larger);
}

// The nearer one covers her middle, and stands no lower.
bool behind(const SightLine& sight, const Contact& near, const Contact& her)
{
    const dvec2 to_near = near.pos - sight.eye, to_her = her.pos - sight.eye;
    const double range = length(to_near) * NM, beyond = length(to_her) * NM;
    if (range < 1 || range >= beyond) return false;
    const double aspect = off_bow(near.hdg, to_near) * DEG;
    const double half
        = (near.length_m * std::abs(std::sin(aspect)) + near.beam_m * std::abs(std::cos(aspect))) / 2;
    return std::abs(ang_diff(course_of(to_near), course_of(to_her))) * DEG < std::atan(half / range)
        && rise(sight, near) > rise(sight, her);
}

}

Sighted find_target(const SightLine& sight, const Contacts& ships)
{
    const double tolerance = sight.glasses ? 1.2 : 10;  // degrees beside her

    Sighted best{.why = "No vessel on the sight line — lay the sight on her and try again."};
    double nearest = 360;
    for (const Contact& ship : ships) {
        const dvec2 way = ship.pos - sight.eye;
        const double range = length(way);
        if (range * NM < 1) continue;
        const double bearing = course_of(way);
        const double off = std::abs(ang_diff(sight.bearing, bearing));
        if (off > tolerance + std::atan(0.5 * ship.length_m / (range * NM)) / DEG) continue;
        if (std::atan(rise(sight, ship)) / DEG < sight.lower) continue;
        const auto covers = [&](const Contact& other) { return behind(sight, other, ship); };
        if (std::ranges::any_of(ships, covers) || behind_land(sight, ship)) continue;
        if (ship.veiled || (sight.vis_nm > 0 && range > sight.vis_nm))
            best.why = "Not in sight: in this visibility she is a radar contact only — no visual bearing.";
        else if (too_far(sight, ship, way))
            continue;
        else if (sight.house.hides(sight.wing, ang_diff(sight.hdg, bearing)))
            best.why = fmt::format("The wheelhouse is in the way — cross to the {} wing to take her bearing.",
                sight.wing > 0 ? "port" : "starboard");
        else if (off < nearest)
            nearest = off, best.ship = &ship, best.bearing = bearing, best.range = range;
    }
    return best;
}
