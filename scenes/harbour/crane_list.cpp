#include "scenes/harbour/yard.h"
#include "scenes/ships/ships.h"

using namespace SimMath;

namespace {

constexpr double OUTSIDE = 6, CLEAR = 8;  // m

// What a crane at `at` has under its boom.
struct Below {
    bool ship, house;
};
Below below(const MooredBerth& ship, dvec2 at)
{
    double aft = -dot(at - ship.c, vec_from_course(ship.hdg, 1));
    dvec2 house = container_house(ship.L);
    return {std::abs(aft) < ship.L / 2 - OUTSIDE, aft > house.x - CLEAR && aft < house.y + CLEAR};
}

}

// On free piers all booms are up; so is one that would hang over house or funnel of the ship of the port.
std::vector<CraneRecord> crane_list(const PortWorld& port)
{
    std::vector<CraneRecord> cranes;
    const auto frames = pier_frames(port);
    const auto berths = berth_list(port.data, port.id);
    for (const Crane& crane : structures_of<Crane>(port.data))
        for (const PierFrame& f : frames) {
            dvec3 at = inverse(f.pose) * dvec3(crane.c.x, 0, -crane.c.y);
            if (std::abs(at.x) >= f.width || std::abs(at.z) >= 0.6 * f.length) continue;
            dvec3 place = f.at(f.crane_line(), 0, std::clamp(at.z, -f.length / 2 + 12, f.last_station()));
            CraneRecord c{.at = {f.pose.basis * turn_y(-f.side * PI / 2), place},
                .pier = f.number,
                .number = int(cranes.size()) + 1,
                .gauge = f.gauge,
                .up = true,
                .works = false,
                .trolley = f.gauge - 6,
                .spreader = DECK_Y + 40.2};
            auto ship = std::ranges::find(berths, f.number, &MooredBerth::pier);
            if (ship != berths.end()) {
                Below b = below(*ship, {place.x, -place.z});
                c.up = b.house, c.works = b.ship && !b.house;
            }
            if (c.works) c.trolley = f.gauge - 6.5, c.spreader = DECK_Y + 18;  // over the first lorries' lane
            cranes.push_back(c);
            break;
        }
    return cranes;
}
