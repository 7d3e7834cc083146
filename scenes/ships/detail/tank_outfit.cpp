/*
 * Fits out the own tanker's tank deck: valves, fire gear along the rail, foam monitors, branch
 * lines to six tanks, washing lines, winches for the springs and the painted marks. tank_deck()
 * derives each place from the deck's ends `from` and `to` and from the beam, with z growing aft.
 * Machinery goes through draw(), which calls its function once for the full and once for the light
 * layers, so such a function must have no other effect. Standard pieces go through put(), and the
 * painted marks go straight into the ship's own fine batch, whose key has to be set back to paint
 * afterwards.
 */
#include "engine/mesh/outlines.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/detail/machinery.h"
#include <algorithm>

// What the own tanker has on her tank deck besides what every tanker has.

using glm::dvec3, glm::dmat3;
using namespace GearPaint;
using namespace Palette;

namespace {

constexpr Color GOLD_LINE = hex(0xedb445);

// A flat face without thickness, seen from above. Callers put it 0.02 over the deck so that the
// two don't coincide.
void stripe(Batch& b, dvec3 middle, double wide, double deep)
{
    const dvec3 u{wide / 2, 0, 0}, v{0, 0, deep / 2};
    b.quad(middle - u - v, middle + u - v, middle + u + v, middle - u + v, {0, 1, 0});
}

// The head of a machine that hangs down into the tank and washes it.
void washer(GearLayers& l)
{
    Batch& b = l.gear;
    b.col = ENAMEL, b.cyl({}, {0, 0.12, 0}, 0.36, 0.36, 8),
    b.cyl({0, 0.12, 0}, {0, 1.2, 0}, 0.15, 0.13, 8, false);
    b.col = hex(0x2f6f9f), b.cyl({0, 1.2, 0}, {0, 1.5, 0}, 0.22, 0.2, 8);
}

// A line on each side with four machines a tank; none where the manifolds and their cranes stand.
void washing(OwnFittings& g, const TankDeck& t, double beam)
{
    constexpr double OFF = 12.6, HIGH = 0.86;  // m
    // For a beam of 58 m `out` is 17, so a branch from 9.2 to 17 crosses the line at 12.6.
    const double length = t.to - t.from, manifold = t.from + 0.55 * length, out = beam / 2 - 12;
    for (double side : {-1.0, 1.0}) {
        const double x = OFF * side;
        g.draw({dmat3(1), {0, t.deck_y, 0}}, [&](GearLayers& l) {
            Batch& b = l.gear;
            b.col = hex(0xc9d4d0), b.cyl({x, HIGH, t.from + 3}, {x, HIGH, t.to - 3}, 0.11, 0.11, 6, false);
            b.col = STEEL;
            // The posts end at 0.76 and the underside of the pipe is at 0.75, so they just meet.
            for (double z = t.from + 5; z < t.to - 3; z += 9.5)
                b.box({x, HIGH / 2 - 0.05, z}, {0.12, HIGH - 0.1, 0.3}, dmat3(1), false);
        });
        for (int i = 0; i < 6; ++i)
            for (double aft : {-11.0, 11.0}) {
                const double z = t.from + length * (i + 0.5) / 6 + aft;
                // With `from` at 0 and a length of 240 the manifold is at 132. The fourth tank's
                // place at 129 is 5 m from 134 and is left out; the one at 151 is 17 m away and
                // stays.
                if (std::abs(z - manifold - 2) < 11) continue;
                g.draw({dmat3(1), {0, t.deck_y, z}}, [&](GearLayers& l) {
                    l.gear.col = hex(0xc9d4d0),
                    l.gear.cyl({9.2 * side, HIGH, 0}, {out * side, HIGH, 0}, 0.07, 0.07, 6, false);
                });
                // The pose carries the place, so washer() can draw about the origin.
                for (double at : {9.2, out}) g.draw({dmat3(1), {at * side, t.deck_y, z}}, washer);
            }
    }
}

// For the springs, through the chock abreast of it.
void side_winch(OwnFittings& g, dvec3 at, double side)
{
    const HullForm& h = g.on().model.hull;
    // The hull form counts lengths the other way along the ship, hence -at.z. The rope ends 0.1 m
    // inside the hull's side at deck level.
    const dvec3 chock{(h.half(-at.z, h.D) - 0.1) * side, at.y + 0.4, at.z};
    g.mooring_winch(at, 90);
    // An empty pose, because both ends of the rope are already in the ship's coordinates.
    g.draw({}, [&](GearLayers& l) { rope(l, at + dvec3(0.55 * side, 1.3, 0), chock, ROPE); });
}

// Where a helicopter lowers the pilot.
void helicopter_circle(Batch& b, dvec3 middle)
{
    constexpr int N = 40;
    b.key = Role::letters, b.col = GOLD_LINE;
    auto rim = [&](int i, double r) {
        const double a = 2 * SimMath::PI * i / N;
        return middle + dvec3(r * std::cos(a), 0, r * std::sin(a));
    };
    // The last piece ends at i = 40, a full turn, and so closes the ring.
    for (int i = 0; i < N; ++i) b.quad(rim(i, 5.3), rim(i + 1, 5.3), rim(i + 1, 5.8), rim(i, 5.8), {0, 1, 0});
    b.col = ENAMEL;
    for (double x : {-1.1, 1.1}) stripe(b, middle + dvec3(x, 0, 0), 0.5, 3.8);
    // The bar is 1.7 wide and just fills the space between the inner edges of the uprights at
    // ±0.85. Overlapping faces in one plane would flicker.
    stripe(b, middle, 1.7, 0.5), b.key = Role::paint;
}

}

void OwnFittings::tank_deck(const TankDeck& t)
{
    const double y = t.deck_y, length = t.to - t.from, B = ship.B, middle = (t.from + t.to) / 2;
    draw({}, [&](GearLayers& l) {
        l.gear.col = {0.72f, 0.74f, 0.74f};
        for (double x : {-0.63, 0.63})  // one doesn't step off the catwalk
            l.gear.box({x, t.catwalk_y + 0.14, middle}, {0.03, 0.16, length});
    });
    for (int k = 0; k < 6; ++k)
        for (double x : t.mains)
            put(SmallGear::valve, {dmat3(1), {x, y + 1, t.from + length * (k + 0.5) / 6 + 1.5}});

    // Along the rail, where neither bitts nor the accommodation ladder stand.
    const double pitch = length / 7;
    // Tells whether a place along the rail is occupied. With `from` at 0 and a length of 210 a
    // bitt stands at 92 and blocks 87.8 to 94.2: the hydrant at 92 and its hose box at 93.4 are
    // dropped, the air pipes at 100 and 107 stay. The bitts' places are repeated here and have to
    // follow those of the real ones.
    auto taken = [&](double z) {
        const double ladder = t.to - 9;
        if (z > ladder - 9 && z < ladder + 10.5) return true;
        for (double bitt : {t.from + pitch + 2, t.from + 3 * pitch + 2, t.from + 5 * pitch + 2, t.to + 5})
            if (z > bitt - 4.2 && z < bitt + 2.2) return true;  // forward of it is a chock
        return false;
    };
    for (double z = t.from + 8; z < t.to - 4; z += 28)
        for (double side : {-1.0, 1.0}) {
            if (!taken(z)) hydrant({(B / 2 - 2.2) * side, y, z}, -90 * side);
            if (!taken(z + 1.4)) hosebox({(B / 2 - 1.3) * side, y, z + 1.4}, {-side, 0, 0});
            for (double aft : {8.0, 15.0})
                if (!taken(z + aft)) airpipe({(B / 2 - 1.3) * side, y, z + aft}, {0.86f, 0.87f, 0.85f});
        }

    constexpr Color BRANCH = hex(0xb7c8c2), TEAL = hex(0x237569);
    for (double side : {-1.0, 1.0}) {
        // Looks forward and slightly towards the middle of the ship, by `inboard` for each metre
        // ahead.
        auto monitor = [&](dvec3 at, double inboard) {
            draw({facing({-inboard * side, 0, -1}), at}, foam_monitor);
        };
        monitor({5.5 * side, y, t.to + 3}, 0.15), monitor({(B / 2 - 6) * side, y, middle - 24}, 0.3);
        gooseneck({4 * side, y, t.from - 2.5}, 90 * side, {0.72f, 0.74f, 0.74f});
        for (int i = 0; i < 6; ++i) {
            const double z = t.from + length * (i + 0.5) / 6, in = 4.2, out = 13.74;
            draw({dmat3(1), {0, y, z - 3.86}}, [&](GearLayers& l) {  // a line from the mains to a tank
                Batch& b = l.gear;
                b.col = BRANCH, b.cyl({in * side, 0.5, 0}, {out * side, 0.5, 0}, 0.2, 0.2, 8);
                b.cyl({out * side, 0, 0}, {out * side, 0.6, 0}, 0.21, 0.21, 8);
                b.cyl({in * side, 0.45, 0}, {in * side, 0.8, 0}, 0.2, 0.2, 8, false);
                b.col = DARK, b.cyl({out * side, 0, 0}, {out * side, 0.16, 0}, 0.45, 0.45, 9);
                for (double u : {0.2, 0.53, 0.89}) {
                    const double x = (in + (out - in) * u) * side;
                    b.col = i % 2 ? TEAL : hex(0xd69a36);
                    b.cyl({x - 0.1, 0.5, 0}, {x + 0.1, 0.5, 0}, 0.3, 0.3, 8);
                    b.col = STEEL, b.box({x, 0.12, 0}, {0.16, 0.24, 0.5}, dmat3(1), false);
                }
            });
            // The model lies in a pipe along z, so a quarter turn puts it into this one across the
            // ship. At 0.7 of the way it stands between the flanges at 0.53 and 0.89.
            put(SmallGear::valve, {yaw(90) * 0.62, {(in + (out - in) * 0.7) * side, y + 0.5, z - 3.86}});
            Batch& lines = ship.fine;  // keep clear of the hatch
            lines.key = Role::letters, lines.col = GOLD_LINE;
            // Moves with the beam, 9.5 at 58 m, but never nearer than 8.4 to the middle: at 48 m
            // the share would be 7.9.
            const double x = std::max(9.5 * B / 58, 8.4) * side;
            // A square frame. The stripes across reach its outer edges (2 × 1.43 = 2.86) and those
            // along fit between them (2 × 1.33 = 2.66), so the corners aren't painted twice.
            for (double s : {-1.38, 1.38}) {
                stripe(lines, {x, y + 0.02, z + s}, 2.86, 0.1),
                    stripe(lines, {x + s, y + 0.02, z}, 0.1, 2.66);
            }
            lines.key = Role::paint;
        }
    }
    washing(*this, t, B);
    // Puts the winches 3 m forward of the first and third bitts, so the chock abreast is within
    // the 4.2 m that `taken` keeps free.
    for (int at : {1, 5})
        for (double side : {-1.0, 1.0})
            side_winch(*this, {(B / 2 - 8.2) * side, y, t.from + at * pitch - 1}, side);
    helicopter_circle(ship.fine, {10.2 - B / 2, y + 0.02, t.from + length * 4 / 6});
}
