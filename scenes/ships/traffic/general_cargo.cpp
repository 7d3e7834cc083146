/*
 * Builds general cargo ships with cranes and a coaster without, on the same full hull form.
 * build() places the house by the ship's length, lets cargo() divide the deck before it into holds
 * and cranes, and then sets house, funnel and boats on a raised after deck. Sizes follow from
 * length and beam, with `big` choosing between two sets of fittings. The lights come last, as they
 * take their heights from the bridge and the sidelights.
 */
#include "scenes/ships/boats.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/forecastle.h"
#include "scenes/ships/house.h"
#include "scenes/ships/ships.h"
#include "scenes/ships/stern_gear.h"
#include "scenes/ships/traffic/frame.h"
#include <algorithm>

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

constexpr double TIER = 2.8;
constexpr Color COAMING{0.28f, 0.2f, 0.18f}, WIRE{0.2f, 0.2f, 0.2f};

// `z` is the middle of the hold, not its forward end.
void hold(Trader& t, double z, double length, Color cover)
{
    Batch &b = t.s.structure, &fit = t.s.fittings;
    double w = 0.72 * t.B, fb = t.fb;
    b.col = COAMING, b.box({0, fb + 0.75, z}, {w + 0.5, 1.5, length}, dmat3(1), false);
    // Panels are about 6 m long and at least two: a hold of 25 m gets four of 6.25 m, each drawn
    // 0.12 m shorter so that a joint shows.
    int panels = std::max(2, int(length / 6));
    for (int i = 0; i < panels; ++i) {
        // Heights alternate between 0.5 and 0.62 m and shades go round in threes, so that
        // neighbours stand apart.
        double at = z + length * ((i + 0.5) / panels - 0.5), high = 0.5 + 0.12 * (i % 2);
        b.key = Role::hatch, b.col = cover.lit(0.02 * (i % 3));
        b.box({0, fb + 1.75, at}, {w, high, length / panels - 0.12});
        b.key = Role::paint;
    }
    for (double side : {-1.0, 1.0}) {
        // The stays, 0.34 m wide, begin just at the coaming's outer face, w / 2 + 0.25.
        double x = (w / 2 + 0.42) * side;
        fit.col = COAMING;
        for (double at = -length / 2 + 0.5; at < length / 2; at += 2.4)
            fit.box({x, fb + 0.65, z + at}, {0.34, 1.3, 0.08}, dmat3(1), false);
        fit.box({x, fb + 1.35, z}, {0.4, 0.1, length - 0.2});
    }
    // These figures repeat the coaming and cover drawn above, so a change to either has to be made
    // here too.
    t.gear.hatch({1, w / 2, length, z, fb, 1.5, fb + 2, w / 2});
}

void crane(Trader& t, double z, Color c)
{
    Batch &b = t.s.structure, &fit = t.s.fittings, &lines = t.s.lines;
    // The jib is 17 m for a ship of 100 m; below about 82 m it stays at 14, above about 176 m at
    // 30.
    double fb = t.fb, p = fb + 7.5, jib = std::clamp(0.17 * t.L, 14.0, 30.0);
    // The jib is stowed pointing forward and sloping down. Even at 30 m it drops 5.1 m, which
    // leaves its tip 3.6 m above the deck, over the 2 m high hatch covers.
    const dvec3 heel{0, p + 1.2, z - 1.5}, tip = heel + dvec3(0, -0.17 * jib, -jib), top{0, p + 5.4, z + 0.9};

    b.col = ENAMEL, b.box({0, fb + 1.4, z}, {0.42 * t.B, 2.8, 5.6}, dmat3(1), false);  // stores and winches
    b.col = c, b.cyl({0, fb, z}, {0, p, z}, 1.3, 1.1, 10, false);
    b.box({0, p + 2, z + 0.6}, {3.2, 4, 4.6});
    for (double side : {-1.0, 1.0}) {
        b.bar(heel + dvec3(1.2 * side, 0, 0), tip + dvec3(0.3 * side, 0, 0), 0.55);
        b.bar({1.1 * side, p + 4, z - 0.6}, top + dvec3(0.5 * side, 0, 0), 0.25);
        // A rest for the lowered jib, standing at the height of the hatch covers.
        fit.col = c, fit.bar({0.9 * side, fb + 2, tip.z + 0.8}, {0.5 * side, tip.y - 0.3, tip.z + 0.8}, 0.25);
        lines.col = WIRE, lines.line(top + dvec3(0.4 * side, 0, 0), tip + dvec3(0.2 * side, 0.3, 0), 0.05);
    }
    fit.col = c;
    for (double u : {0.3, 0.55, 0.8}) {
        dvec3 at = mix(heel, tip, u);
        // The jib's two beams close in from 2.4 m apart to 0.6, so a crosspiece at share u is 2.4
        // - 1.8 u long.
        fit.box(at, {2.4 - 1.8 * u, 0.2, 0.25});
    }
    fit.col = {0.1f, 0.1f, 0.1f}, fit.box(tip + dvec3(0, -1.1, 0.4), {0.5, 0.9, 0.5});
    lines.line(tip, tip + dvec3(0, -0.8, 0.4), 0.06);
    // The panes lie 0.02 m outside the cab's faces, so that the walls do not swallow them.
    t.s.windows.box({1.62, p + 2.3, z - 0.7}, {0.06, 1.4, 1.6}, Inst::GLASS);
    t.s.windows.box({0.9, p + 2.3, z - 1.72}, {1.2, 1.4, 0.06}, Inst::GLASS);
    ladder(lines, {1.35, fb + 2.8, z}, 4.6, {-1, 0, 0}, RAIL);
}

void cargo(Trader& t, double from, double to, bool cranes)
{
    constexpr double GAP = 9;
    int holds = !cranes ? 1 : t.L > 120 ? 3 : 2;
    // Gaps lie only between holds: three holds in 84 m lose 18 m and get 22 m each.
    double length = (to - from - GAP * (holds - 1)) / holds;
    // Both colours are drawn even when no crane will use the second, so the number of draws does
    // not depend on the type of ship.
    Color cover = t.random.real() < 0.5 ? Color{0.25f, 0.3f, 0.36f} : Color{0.38f, 0.12f, 0.1f},
          hoist = t.random.real() < 0.6 ? Color{0.9f, 0.72f, 0.15f} : ENAMEL;
    for (int i = 0; i < holds; ++i) {
        double z = from + (length + GAP) * i;
        hold(t, z + length / 2, length, cover);
        if (i + 1 < holds) crane(t, z + length + GAP / 2, hoist);
    }
}

void build(Slipway& s, Fittings& gear, bool cranes)
{
    Trader t = lay_keel(s, gear, Trader::full);
    bool big = t.L > 110;
    double z = t.L / 2 - (cranes ? 0.22 : 0.2) * t.L, back = z + 0.1 * t.L, half = 0.38 * t.B;
    double poop = t.fb + TIER, funnel_z = z + 0.135 * t.L;
    cargo(t, t.break_z + 4, z - 4, cranes);

    // `to` lies beyond the transom, so the raised deck runs right to the stern. House, casing,
    // boats and after gear stand on it, and the main deck's rails stop where it begins.
    raised_deck(t, z - 0.8, t.stern + 5, poop);
    double by = deck_house(s,
        {.front = z,
            .back = back,
            .half_width = half,
            .floor = poop,
            .tiers = big ? 3 : 2,
            .height = TIER,
            .flush = 0,
            .bridge = big ? 7.0 : 5.5,
            .color = t.paint.house});
    winged_bridge(s, {by, z, big ? 7 : 5.5, half - 0.4, t.B / 2 - 0.3, t.paint.house});
    compass_deck(s, gear, {0, by + 3.1, z + 1.4});
    engine_casing(s, {0.16 * t.B, funnel_z - 0.03 * t.L, funnel_z + 0.03 * t.L, poop, t.fb + 2 * TIER},
        {{0, t.fb + 2 * TIER, funnel_z}, by + 3, 0.11 * t.B, 0.028 * t.L, t.paint.funnel, t.paint.band});
    // On a small ship there is room for the boats only abreast of the funnel.
    double boat = big ? 6.5 : 5, beam = 0.34 * boat;
    // The small ship's boat is 5 m long and 1.7 m broad; half of that and 0.1 m more keep it just
    // inside the ship's side.
    davit_boats(s,
        big ? dvec3(half + 2.4, poop + 1.8, z + 0.055 * t.L)
            : dvec3(t.B / 2 - beam / 2 - 0.1, poop + 1.8, funnel_z),
        boat);
    fore_gear(t, big ? 1 : 0.6), after_gear(t, poop, big ? 1 : 0.6), deck_rails(t, z - 0.8);
    s.cut_scuppers(-z + 2, t.h.x_b - 4, 11);
    rudder_and_propeller(s);

    LightRef r = lights(t, t.fb);
    // The second limit holds the mast on the forecastle of a short ship: standing 0.4 m aft of
    // fore_z, it is still 0.8 m inside the deck's after end.
    double fore_z = std::min(t.bow + 0.06 * t.L + 3, t.break_z - 1.2), after_z = z + 3.5;
    r.side = sidelights(s, {t.B / 2 - 0.05, by + 0.8, z + 0.9});
    // Needs the sidelights' height, so r.side comes first; both masts are then built to the
    // heights returned.
    auto [fore, after] = mast_heights(s, t.fb, fore_z, after_z, r.side.y, {t.fb + t.h.fc_h + 6, by + 11});
    r.mf = foremast(s, gear, {0, t.fcy, fore_z + 0.4}, fore, 0.45);
    radar_mast(s, gear, {0, by + 3.1, after_z}, after);
    r.am = {0, after + 0.1, after_z};
    r.stern = sternlight(t, poop, 1.2);
    r.aft_anchor = r.stern + dvec3(0, 1.5, 0);
    s.model.lights = r;
}

}

void general_cargo(Slipway& s, Fittings& gear)
{
    build(s, gear, true);
}
void coaster(Slipway& s, Fittings& gear)
{
    build(s, gear, false);
}
