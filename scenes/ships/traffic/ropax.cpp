/*
 * Builds a ferry from the hull upwards: a tall garage, three stepped decks for passengers, then
 * the bridge, funnel, boats and masts. Lengths run along z with the bow at the negative end, and
 * heights are stacked from the freeboard t.fb, so a change to the garage height moves all that
 * stands on it. The hull form has to be adjusted before the keel is laid, because the Trader made
 * there supplies the measures for the later steps. The navigation lights come last, since their
 * places depend on the finished bridge and masts.
 */
#include "engine/mesh/outlines.h"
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

constexpr double TIER = 2.9, VEHICLES = 10.5;  // m: a passenger deck, the garage above the main deck

Ring outline(double y, double from, double to, double half, double round, bool far)
{
    // The radius stays 0.5 m short of the half width, which leaves at least a metre of straight
    // edge across each end.
    return rrect(0, y, (from + to) / 2, half, (to - from) / 2, std::min(round, half - 0.5), 0, far ? 2 : 5);
}

void garage(Trader& t, double from, double to, double half)
{
    Batch& b = t.s.structure;
    // Both rings need the same number of points, since the strakes are mixed from them point by
    // point.
    const Ring low = hull_outline(t, t.fb - 0.25, from, to, half, 0.35 * t.B),
               high = hull_outline(t, t.fb + VEHICLES, from + 1, to, half, 0.38 * t.B);
    const Color navy = hex(0x233b4b), gold = hex(0xd8af5b), pale = hex(0xcecfc4);
    const std::pair<double, Color> strakes[] = {// up to which height, in which colour
        {0.9, t.paint.hull}, {1.2, navy}, {8.25, t.paint.hull}, {8.45, gold}, {9.8, t.paint.hull},
        {VEHICLES, pale}};
    b.key = Role::shell;
    Ring below = low;
    for (auto [y, color] : strakes) {
        Ring above = low;
        // The wall starts 0.25 m below t.fb, so strakes end a little lower than their nominal
        // height: 0.9 comes out at t.fb + 0.67. At VEHICLES the weight is 1 and the last ring
        // meets the lid exactly.
        for (size_t i = 0; i < low.size(); ++i) above[i] = mix(low[i], high[i], y / VEHICLES);
        b.col = color, b.loft(std::array{below, above}), below = above;
    }
    b.key = Role::deck, b.col = t.deck, lid(b, high), b.key = Role::paint;
    t.s.edge = t.fb + VEHICLES;
}

// Louvres and doors along the ship's side.
void trim(Trader& t, double from, double to, double half)
{
    Batch &fit = t.s.fittings, &fine = t.s.fine;
    // The fittings are spread over the straight part of the side, clear of the rounded ends.
    // Positions below are fractions of this run; the outermost louvres cover 0.063 to 0.947 of it.
    double start = from + 0.4 * t.B + 3, run = to - 1.3 - 0.36 * t.B - start, fb = t.fb;
    for (double side : {-1.0, 1.0}) {
        double x = (half + 0.03) * side;
        for (double at : {0.1, 0.22, 0.67, 0.79, 0.91}) {
            double z = start + at * run;
            fit.col = hex(0x25313b), fit.box({x, fb + 6.5, z}, {0.12, 1.4, 0.074 * run});
            fine.col = hex(0x76858a);
            for (int k = 0; k < 4; ++k)
                fine.box({x * 1.002, fb + 6.04 + 0.3 * k, z}, {0.14, 0.06, 0.072 * run});
        }
        for (double at : {0.37, 0.49}) {
            double z = start + at * run;
            fit.col = hex(0x26313a), fit.box({x, fb + 3.12, z}, {0.1, 2, 3.55});
            // The pale leaf is thicker but smaller than the dark panel behind it, which leaves a
            // dark frame of about 0.09 m all around.
            fit.col = hex(0x9aa9ad), fit.box({x, fb + 3.12, z}, {0.16, 1.82, 3.36});
            fine.col = hex(0x32414b), fine.box({x, fb + 3.51, z}, {0.22, 0.48, 0.48});
        }
    }
}

void stern_doors(Trader& t, double z)
{
    Batch &b = t.s.structure, &fit = t.s.fittings;
    for (double side : {-1.0, 1.0}) {
        double x = 0.14 * t.B * side;
        // Each door spans 0.03 to 0.25 of the beam from the centre line, so a gap of 0.06 of the
        // beam remains between the two.
        b.col = hex(0x9aa9ad), b.box({x, t.fb + 3.6, z + 0.1}, {0.22 * t.B, 6, 0.5});
        fit.col = hex(0x5f6d72);
        for (double u : {-0.08, 0.0, 0.08}) fit.box({x + u * t.B, t.fb + 3.6, z + 0.42}, {0.25, 5.8, 0.2});
    }
    fit.col = hex(0x25313b);
    for (double side : {-1.0, 1.0}) fit.box({0.19 * t.B * side, t.fb + 8.4, z}, {0.2 * t.B, 1.4, 0.3});
}

// Three decks for passengers; each is narrower and begins farther aft than the one below.
void passengers(Trader& t, double from, double to, double half, double y)
{
    Batch& b = t.s.structure;
    bool far = t.s.order.far;
    for (int k = 0; k < 3; ++k) {
        // For k = 2 the walls stand 3.2 m inside `half` and begin 4 m farther aft than the lowest
        // deck. The after end is the same for all three.
        double inset = 1.2 + k, fore = from + 2 * k, floor = y + TIER * k, wide = half - inset,
               round = 0.3 * t.B;
        const Ring low = outline(floor, fore, to, wide, round, far),
                   high = outline(floor + TIER, fore, to, wide, round, far);
        b.col = ENAMEL, b.loft(std::array{low, high});
        b.key = Role::deck, b.col = k < 2 ? t.deck : Color{0.26f, 0.38f, 0.34f}, b.cap(high, {0, 1, 0}),
        b.key = Role::paint;
        // The rail runs outside the walls, 0.85 m at the sides and 0.6 m at the ends. Its outline
        // is always the coarse one, even close up.
        Ring edge = outline(floor, fore - 0.6, to + 0.6, wide + 0.85, round, true);
        if (!far) rail(t.s.lines, edge, RAIL, 1, true);
        // Leaves 20 m of the length without windows; on a house shorter than that the count is
        // zero or negative and the loop does nothing.
        int n = int((to - from - 20) / 2.2);
        for (int i = 0; i < n; ++i)
            for (double side : {-1.0, 1.0})
                t.s.windows.window({(wide + 0.01) * side, floor + 1.6, from + 10 + 2 * k + 2.2 * i},
                    {0.08, k ? 0.8 : 1.1, 1.6}, false);
        windows_across(t.s.windows, floor + 1.6, to, -wide + round, wide - round, 1, {2.2, 1.5, 1});
    }
    // The roof has no deck above it, so its rail stands 0.3 m inside the edge of the third deck: 4
    // + 0.3 from the front, 3.2 + 0.3 from the side.
    Ring edge = outline(y + 3 * TIER, from + 4.3, to - 0.3, half - 3.5, 0.3 * t.B, true);
    if (!far) rail(t.s.lines, edge, RAIL, 1, true);
}

}

void ropax(Slipway& s, Fittings& gear)
{
    HullForm h = form_of(s, Trader::fine);
    // x_b counts forward from midships, opposite to z: the forecastle ends at z = -0.36 L.
    h.fc_h = 7, h.x_b = s.L / 2 - 0.14 * s.L, h.rake = 0.35;  // a high bow before the garage
    Trader t = lay_keel(s, gear, h, {0.3f, 0.32f, 0.33f});
    double half = t.B / 2 - 0.2, top = t.fb + VEHICLES, from = t.bow + 0.1 * t.L, to = t.stern - 0.2;
    garage(t, from, to, half), trim(t, from, to, half), stern_doors(t, to);

    // The bridge floor `by` lies 10.5 + 3 * 2.9 = 19.2 m above t.fb.
    double fore = from + 0.06 * t.L, aft = to - 0.1 * t.L, by = top + 3 * TIER;
    passengers(t, fore, aft, half, top);
    enclosed_bridge(s, by, fore + 6, 8, half + 0.3);
    compass_deck(s, gear, {0, by + 3.1, fore + 7.2});
    double funnel_z = aft - 14;
    engine_casing(s, {0.17 * t.B, funnel_z - 0.065 * t.L, funnel_z + 0.065 * t.L, by, by + 2},
        {{0, by + 2, funnel_z}, by + 9, 0.13 * t.B, 0.05 * t.L, t.paint.funnel, t.paint.band});
    for (int k = 0; k < 4; ++k) davit_boats(s, {half - 0.6, top + 3.1, fore + 22 + 0.1 * t.L * k}, 9);
    fore_gear(t), rudder_and_propeller(s);

    LightRef r = lights(t, top);
    // The distance between the masts is capped: 77 m for a length of 150 m, but 102 m from 200 m
    // upwards.
    double fore_z = fore + 9.5, after_z = fore_z + std::min(0.5 * t.L, 100.0) + 2;
    // Must come before mast_heights, which takes the height of the sidelights.
    r.side = sidelights(s, {half + 0.55, by + 1, fore_z + 0.6});
    auto [low, high] = mast_heights(s, top, fore_z, after_z, r.side.y, {by + 8, by + 17.5});
    radar_mast(s, gear, {0, by + 3.1, fore_z}, low);
    r.mf = {0, low + 0.1, fore_z};
    // foremast builds the after mast here, and the place it returns becomes the after masthead
    // light; the radar mast carries the forward one.
    r.am = foremast(s, gear, {0, by, after_z}, high + 0.1, 0.4);
    r.stern = {0, top - 2, to + 0.25};
    // A bracket under the stern light, reaching 0.05 m farther aft than the lamp.
    s.fittings.col = MACH, s.fittings.box({0, top - 2.15, to - 0.2}, {0.3, 0.08, 1});
    r.aft_anchor = dvec3(0, top + 2, to - 0.8);
    s.model.lights = r;
}
