/*
 * Adds a tug's working gear: a winch and staple forward, hook, bitts and hatches aft, work lamps,
 * and the loose equipment around the house. The forward towline ties several parts together, since
 * the winch returns the height where the rope leaves and the staple is built to the height where
 * it passes. The lamps are both drawn and registered as light sources, and their places are also
 * kept in the model's tow record. Helpers switch the material key for rope, glass or metal and put
 * paint back, because the next part relies on it.
 */
#include "engine/mesh/outlines.h"
#include "scenes/ships/boats.h"
#include "scenes/ships/house.h"
#include "scenes/ships/lettering.h"
#include "scenes/ships/traffic/small_craft.h"
#include "scenes/ships/traffic/tug_parts.h"
#include <fmt/format.h>

using glm::dvec3;
using namespace Palette;

namespace {

constexpr Color COAL = hex(0x263239), ROPE = hex(0xd7bd84), RED = hex(0xad4134), OCHRE = hex(0xebae32);

// Returns the height at which the towline leaves the drum.
double winch(TugPlan& t, double deck, double z)
{
    Batch& f = t.s.fittings;
    // Everything across the drum is measured from `span`, half its length: 1.08 m for a beam of 10
    // m. The axle lies 1 m above the deck.
    double span = 0.108 * t.B, y = deck + 1;
    auto drum = [&](double from, double to, double r) { f.cyl({from, y, z}, {to, y, z}, r, r, 16); };
    f.col = hex(0x34474e), f.bbox({0, deck + 0.14, z}, {2 * span + 1.42, 0.28, 1.85}, 0.04);
    f.key = Role::canvas, f.col = ROPE, drum(-span, span, 0.62);
    for (int i = 0; i < 15; ++i) {
        // The 15 turns lie between -0.93 and +0.93 of the span, so the outermost ones stay inside
        // the flanges.
        double x = span * (i - 7) / 7.5;
        f.col = i % 2 ? hex(0xafa890) : hex(0x918a70), f.torus({x, y, z}, {1, 0, 0}, 0.626, 0.042, 14, 4);
    }
    f.key = Role::paint;
    for (double side : {-1.0, 1.0}) {
        f.col = RED, drum(span * side, (span + 0.125) * side, 0.86);
        for (int i = 0; i < 6; ++i) {  // spokes
            // 1.0472 is a sixth of a turn in radians. The spokes run from just outside the axle,
            // 0.2, to just inside the rim, 0.86, and sit slightly outside the flange so that they
            // show.
            dvec3 out{0, std::sin(i * 1.0472), std::cos(i * 1.0472)}, hub{(span + 0.14) * side, y, z};
            f.col = hex(0x812e25), f.bar(hub + out * 0.25, hub + out * 0.81, 0.07);
        }
        f.col = hex(0x354650), f.bbox({(span + 0.42) * side, y - 0.36, z}, {0.28, 1.12, 1.07}, 0.04);
        f.key = Role::metal, f.col = hex(0x9a9c95), drum((span + 0.13) * side, (span + 0.54) * side, 0.2);
        f.key = Role::paint;
    }
    // Close to the top of the rope turns, which reach 0.67 m above the axle.
    return y + 0.64;
}

// Where the towline leads over the bow.
void staple(TugPlan& t, double y, double z)
{
    Batch& f = t.s.fittings;
    f.col = YELLOW;
    for (double x : {-0.55, 0.55}) f.cyl({x, y - 0.6, z}, {x, y + 1.3, z}, 0.16, 0.16, 10);
    f.cyl({-0.75, y + 1.3, z}, {0.75, y + 1.3, z}, 0.16, 0.16, 10);
    // The top of this roller is at y + 0.39; tug_towing_gear leads the rope over it at y + 0.45.
    f.col = {0.36f, 0.4f, 0.42f}, f.cyl({-0.5, y + 0.25, z}, {0.5, y + 0.25, z}, 0.14, 0.14, 10);
}

void after_deck(TugPlan& t)
{
    Batch& f = t.s.fittings;
    // On a big tug the hook stands farther aft to make room for the second winch: at 30 m length
    // it is 3.6 m behind the house, and the winch ends at about 2 m.
    double fb = t.fb, hook = t.back + (t.big ? 0.12 : 0.07) * t.L, bitts = 0.39 * t.L;
    f.col = YELLOW, f.bbox({0, fb + 0.7, hook}, {0.45, 1.4, 0.45}, 0.05);
    f.bar({0, fb + 1.3, hook}, {0, fb + 1.3, hook + 1}, 0.2);
    f.col = MACH, f.torus({0, fb + 1.3, hook + 1.15}, {1, 0, 0}, 0.2, 0.07, 10, 5);
    f.col = {0.12f, 0.12f, 0.13f};
    for (double x : {-0.9, 0.9}) f.cyl({x, fb, bitts}, {x, fb + 1.2, bitts}, 0.2, 0.2, 10);
    f.cyl({-1.2, fb + 0.95, bitts}, {1.2, fb + 0.95, bitts}, 0.14, 0.14, 8);
    if (t.big) {
        double z = t.back + 1.3;
        f.col = {0.36f, 0.4f, 0.42f}, f.box({0, fb + 0.2, z}, {3.2, 0.4, 1.5});
        for (double x : {-1.4, 1.4}) f.box({x, fb + 0.8, z}, {0.3, 1.2, 1.1});
        f.col = PIPE_RED, f.cyl({-1.2, fb + 0.95, z}, {1.2, fb + 0.95, z}, 0.6, 0.6, 12);
    }
    for (double side : {-1.0, 1.0}) {
        f.col = hex(0x39464b), f.box({0.23 * t.B * side, fb + 0.16, 0.25 * t.L}, {1.76, 0.32, 2.4});
        f.col = hex(0x667675), f.bbox({0.23 * t.B * side, fb + 0.36, 0.25 * t.L}, {1.6, 0.1, 2.2}, 0.03);
        f.col = OCHRE;  // how it is lifted
        for (double x : {-0.6, 0.6})
            for (double z : {-0.9, 0.9})
                f.box({0.23 * t.B * side + x, fb + 0.43, 0.25 * t.L + z}, {0.2, 0.05, 0.2});
    }
}

// Lamps on the mast, behind the wheelhouse and at the after corners of the upper deck.
std::vector<dvec3> work_lights(TugPlan& t)
{
    double corner = 0.33 * t.B, y = t.upper + 0.6, aft = t.back + 0.2;
    // The order matters: entries 2 and 3 are the corner lamps, and the loop at the end puts posts
    // under just those.
    std::vector<dvec3> at{{0, t.top - 7, t.mast + 0.4}, {0, t.roof + 0.3, t.bridge_back + 0.15},
        {corner, y, aft}, {-corner, y, aft}};
    Batch& f = t.s.fittings;
    for (const dvec3& p : at) {
        f.col = {0.25f, 0.26f, 0.27f}, f.box(p - dvec3(0, 0, 0.1), {0.45, 0.32, 0.2});
        f.key = Role::glass, f.col = {0.75f, 0.78f, 0.78f}, f.box(p + dvec3(0, 0, 0.01), {0.38, 0.25, 0.03});
        f.key = Role::paint;
        // The source is 0.6 m aft of the lamp, clear of its housing.
        PointLight lamp{.position = p + dvec3(0, 0, 0.6), .color = {1, 0.86f, 0.62f}};
        lamp.energy = 1.2f, lamp.range = 14, lamp.falloff = 1.3f;
        // Adds to the model's list, so a second call would double the lamps.
        t.s.model.lamps.push_back({LocalLight::Use::deck, lamp});
    }
    for (size_t i : {2u, 3u})  // on their posts
        f.cyl({at[i].x, t.upper, aft - 0.1}, {at[i].x, y - 0.1, aft - 0.1}, 0.05, 0.05, 6);
    return at;
}

}

void tug_towing_gear(TugPlan& t)
{
    // The argument of sheer runs from stern to bow: 0.97 is near the stem, and 0.8 matches the
    // winch at -0.3 L.
    double z = -t.L / 2 + 1.3, y = t.lines.sheer(0.97) + 0.45;
    double drum = winch(t, t.lines.sheer(0.8) + 0.1, -0.3 * t.L);
    staple(t, y, z), after_deck(t);
    t.s.model.tow = TowGear{{0, y + 0.6, z}, work_lights(t)};
    Batch& f = t.s.fittings;
    f.key = Role::canvas, f.col = ROPE;
    // Needs the height returned by winch. Rope and drum share colour and key, so the line reads as
    // one with the coil.
    f.cyl({0, drum, -0.3 * t.L}, {0, y + 0.45, z}, 0.075, 0.075, 6, false), f.key = Role::paint;
    for (double side : {-1.0, 1.0})
        for (double s : {0.13, 0.756})
            t.gear.bitt({0.333 * t.B * side, t.lines.sheer(s) + 0.04, t.lines.z(s)}, 0, 0.7);
}

void tug_outfit(TugPlan& t)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    double upper = t.upper, w = t.half;
    for (double side : {-1.0, 1.0}) {
        side_lifebuoy(f, {(w + 0.16) * side, upper + 0.55, t.front + 1.36});
        double x = (w - 0.45) * side, z = t.bridge_back + 0.6;  // liferaft on its cradle
        // The raft's underside is at 0.22 m and the cradle's top at 0.24, so it rests without a
        // gap.
        f.col = ENAMEL, f.bcyl({x, upper + 0.55, z}, {x, upper + 0.55, z + 1.3}, 0.33, 0.33, 12, 0.08);
        f.col = COAL;
        for (double u : {0.35, 0.95}) {
            f.cyl({x, upper + 0.55, z + u}, {x, upper + 0.55, z + u + 0.05}, 0.345, 0.345, 12);
            f.box({x, upper + 0.12, z + u}, {0.6, 0.24, 0.1});
        }
        f.box({0.63 * w * side, t.fb + 0.6, t.back + 0.03}, {0.9, 0.6, 0.06});
        f.box({0.55 * t.bridge_half * side, t.roof + 0.08, t.bridge_front + 1.9}, {1.16, 0.16, 0.81});
        satellite_dome(f, {(t.bridge_half - 0.5) * side, t.roof, t.bridge_back - 0.6}, 0.28);

        // Downpipes on the deckhouse, steps and a grab rail at its after end, plates for the tyres' chains.
        for (double at : {t.front + 0.47, t.back - 0.43}) {
            f.col = hex(0x4d6069),
            f.bar({(w + 0.09) * side, t.fb + 0.1, at}, {(w + 0.09) * side, upper - 0.1, at}, 0.08);
            f.col = ENAMEL;
            for (double up : {0.5, 0.85 * t.tier})
                f.box({(w + 0.05) * side, t.fb + up, at}, {0.12, 0.06, 0.2});
        }
        f.col = hex(0x4d6069);
        f.bar({(w + 0.1) * side, t.fb + 1, t.back - 0.95}, {(w + 0.1) * side, t.fb + 1, t.back - 1.9}, 0.04);
        // Five pairs of plates along each side, at 0.22 to 0.58 of the length, the two of a pair
        // 0.98 m apart.
        for (int k = 0; k < 5; ++k)
            for (double u : {-0.49, 0.49})
                f.box(t.lines.at(0.22 + 0.09 * k, side, -0.12, 1.04) + dvec3(0, 0, u), {0.3, 0.08, 0.22});

        double number = t.front + 1.12, y = t.fb + 0.58 * t.tier;
        f.col = hex(0x1a2a38), f.box({(w + 0.02) * side, y, number}, {0.06, 1.15, 1.1});
        // A single digit from 1 to 9: seed 13 gives 5. It starts 0.4 m below the plate's middle,
        // which centres its 0.8 m height, and lies 0.01 m in front of the plate.
        wall_text(f, fmt::format("{}", t.s.order.seed % 9 + 1),
            {yaw(90 * side), {(w + 0.06) * side, y - 0.4, number}}, 0.8, hex(0xeeeae1));
        f.key = Role::paint;
    }
    if (t.big) {
        // The boat is modelled around the origin and moved by the transform, which has to be reset
        // before anything else is drawn into this batch.
        b.col = ORANGE, b.xf.position = {-w + 0.9, upper + 0.75, t.back - 1.9};
        boat_hull(b, 4, 1.6, 0.9, false), b.xf = {};
        dvec3 foot{-w + 0.1, upper, t.back - 0.1}, head = foot + dvec3(0, 2.6, 0);
        // The arm ends above the boat, at the same x and 0.2 m from its middle, so the fall hangs
        // almost straight.
        f.col = ENAMEL, f.cyl(foot, head, 0.12, 0.1, 8),
        f.cyl(head, head + dvec3(0.8, 0.4, -1.6), 0.1, 0.07, 8);
        t.s.lines.col = COAL,
        t.s.lines.line(head + dvec3(0.8, 0.4, -1.6), {-w + 0.9, upper + 0.8, t.back - 1.8}, 0.03);
        for (double u : {-1.1, 1.1}) f.box({-w + 0.9, upper + 0.3, t.back - 1.9 + u}, {0.9, 0.6, 0.12});
    }
}
