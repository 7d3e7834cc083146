/*
 * Fits doors, lamps, coolers, masts, end screens and ladders to a finished house. The small
 * functions each shape one piece about its own origin; house_gear works out where the pieces go
 * and hands them to draw with a pose. It reads the tiers from HouseFigures and the wheelhouse's
 * place from the bridge model, so it must run after both are set, and it does nothing if either is
 * lacking.
 */
#include "scenes/ships/detail/outfit.h"
#include "scenes/ships/wheelhouse/wheelhouse.h"
#include <algorithm>

using glm::dvec3, glm::dmat3;

namespace {

constexpr Color PALE = hex(0xc5d0ce), DARK = hex(0x263338), STEEL = hex(0x6a8389), OCHRE = hex(0xd79621),
                PAINT = hex(0xf4efe1), LEAF = hex(0xa6b7b8), PANE = hex(0x365f6e), LENS = hex(0xffe1a1);

// Weathertight, with a porthole; its sill keeps the deck's water out. Stands at the wall's foot, +x outward.
void side_door(GearLayers& l)
{
    Batch& b = l.gear;
    b.col = DARK, b.box({0, 1.12, 0}, {0.094, 1.99, 0.97});
    b.col = LEAF, b.box({0.056, 1.12, 0}, {0.085, 1.88, 0.86});
    b.col = PALE, b.box({0.117, 2.17, 0}, {0.45, 0.068, 1.12});
    b.col = OCHRE, b.box({0.147, 0.096, 0}, {0.39, 0.078, 1});
    Batch& f = l.fine;
    f.col = STEEL;
    for (double y : {0.49, 1.69}) f.box({0.11, y, 0.409}, {0.091, 0.141, 0.232});
    f.col = DARK;
    f.bar({0.141, 1.03, -0.39}, {0.141, 1.03, -0.12}, 0.047);
    f.cyl({0.096, 1.59, 0}, {0.14, 1.59, 0}, 0.179, 0.179, 10);
    f.col = PANE, f.cyl({0.141, 1.59, 0}, {0.15, 1.59, 0}, 0.139, 0.139, 10);
}

// side shifts the lens 8 cm outboard in its hood; the shape isn't turned by its pose, so the sign
// must match the wall's.
void deck_lamp(GearLayers& l, double side)
{
    l.fine.col = DARK, l.fine.box({}, {0.39, 0.148, 0.71});
    l.fine.col = LENS, l.fine.box({0.08 * side, -0.067, 0}, {0.28, 0.092, 0.56});
}

// On the wheelhouse's roof: cool air for its instruments, led in amidships.
void cooler(GearLayers& l, double side)
{
    Batch& b = l.machinery;
    b.col = STEEL, b.box({0, 0.11, 0}, {1.65, 0.22, 0.99});
    b.col = PALE, b.bbox({0, 0.68, 0}, {1.48, 0.96, 0.83}, 0.045);
    b.col = PAINT, b.box({0, 1.19, 0}, {1.61, 0.091, 0.946});
    // Ends on the centreline, since the cooler itself is placed 4.65 m off it on either side. Both
    // numbers must change together.
    b.col = STEEL, b.bar({0, 0.22, 0.38}, {-4.65 * side, 0.22, 0.38}, 0.109);
    l.fine.col = DARK;
    for (int j = 0; j < 5; ++j) l.fine.box({0, 0.42 + 0.107 * j, -0.42}, {1.22, 0.048, 0.028});
    l.fine.col = OCHRE, l.fine.box({0, 1.002, -0.428}, {0.29, 0.106, 0.033});
}

// On the outside of a wing's end, about its middle on the deck.
void end_screen(GearLayers& l, double side)
{
    constexpr Color TRIM = hex(0x173b49), GOLD = hex(0xd0a045);
    l.gear.col = TRIM, l.gear.box({0.065 * side, 0.56, 0}, {0.05, 0.95, 1.58});
    l.fine.col = GOLD;
    for (double z : {-0.44, 0.44}) l.fine.bar({0.11 * side, 0.23, 0}, {0.11 * side, 0.91, z}, 0.05);
    l.fine.col = STEEL;
    for (double z : {-1.93, 1.93}) {
        l.fine.box({0.075 * side, 0.56, z}, {0.07, 0.98, 0.07});
        l.fine.box({-0.23 * side, -0.33, z}, {0.61, 0.12, 0.28});
    }
}

// From the bridge wing down to the deck below it.
void wing_ladder(GearLayers& l)
{
    Batch& b = l.fine;
    b.col = STEEL;
    for (double x : {-0.25, 0.25}) b.bar({x, -0.28, 0}, {x, 1.08, 0}, 0.058);
    for (int j = 0; j < 5; ++j) b.bar({-0.25, -0.17 + 0.279 * j, 0}, {0.25, -0.17 + 0.279 * j, 0}, 0.055);
}

}

void house_gear(OwnFittings& g)
{
    Slipway& s = g.on();
    const HouseFigures& f = s.model.house;
    if (f.tiers.empty() || !s.model.bridge) return;
    const bool boxes = s.order.type == ShipType::container;
    const double taken = boxes ? 3 : 4, before = boxes ? 1.5 : 1.6;
    // Starts above the lowest tier, which gets neither doors nor lamps.
    for (size_t k = 1; k < f.tiers.size(); ++k) {
        // On a ship without boxes, a tier 14 m long has length 10 and pitch 10 / 4 = 2.5, so the
        // door stands 1.6 + 5 = 6.6 m behind the front. A short wall counts as one pitch, which
        // avoids a division by zero.
        const double wall = f.tiers[k].half_width, floor = f.deck_y + f.tier_height * double(k),
                     length = f.tiers[k].back - f.front - taken,
                     pitch = length / std::max(1, int(length / 2.5));
        for (double side : {-1.0, 1.0}) {
            const dvec3 door{(wall + 0.075) * side, floor, f.front + before + (boxes ? 1 : 2) * pitch};
            // A half turn brings the door's +x outboard to port.
            g.draw({turn_y(side > 0 ? 0 : SimMath::PI), door}, side_door);
            for (double z : {2.88, 7.68})
                g.draw({dmat3(1), {(wall + 0.195) * side, floor + f.tier_height - 0.39, f.front + z}},
                    [&](GearLayers& l) { deck_lamp(l, side); });
        }
    }
    const dvec3 room = s.model.bridge->room.position;
    for (double side : {-1.0, 1.0}) {
        const double roof = room.y + RoomSize::ROOF;
        g.draw({dmat3(1), {4.65 * side, roof, room.z + 4.22}}, [&](GearLayers& l) { cooler(l, side); });
        g.draw({dmat3(1), {9.8 * side, roof, room.z + 1.15}}, [](GearLayers& l) {
            l.gear.col = PALE, l.gear.cyl({}, {0, 0.32, 0}, 0.16, 0.12, 8);
            l.gear.col = STEEL, l.gear.bar({0, 0.3, 0}, {0, 2.64, 0}, 0.07);
        });
        // The screen hangs at the ship's full breadth, 1.8 m behind the room's origin; the ladder
        // is set 2.59 m farther aft, beyond the screen's last post at 1.93.
        g.draw(
            {dmat3(1), {s.B / 2 * side, room.y, room.z + 1.8}}, [&](GearLayers& l) { end_screen(l, side); });
        g.draw({dmat3(1), {(s.B / 2 - 0.69) * side, room.y, room.z + 1.8 + 2.59}}, wing_ladder);
    }
}
