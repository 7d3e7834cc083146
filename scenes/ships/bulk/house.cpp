/*
 * Builds the accommodation block at the after end, tier by tier, with the wheelhouse, masts and
 * funnel. house first writes the measurements into the ship's model, and the other functions read
 * them from there, so these must be complete before any drawing starts. Each tier then gets walls,
 * windows and the deck on its roof. The bridge goes on after the last tier, and the engine casing
 * with the funnel comes at the end.
 */
#include "scenes/ships/house.h"
#include "scenes/ships/bulk/parts.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/wheelhouse/wheelhouse.h"

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

constexpr double TIER = 2.8;

// The lowest tier's front windows follow their own spacing and start further in from the corners.
// Each side also gets a door near its after end.
void windows(Bulker& k, size_t i, double floor)
{
    auto [hw, back] = k.s.model.house.tiers[i];
    Inst& w = k.s.windows;
    double y = floor + 1.65;
    if (i == 0)
        windows_across(w, y, k.front, -hw + 1.5, hw - 1.5, -1, {3.2, 0.6, 0.6});
    else
        windows_across(w, y, k.front, -hw + 0.8, hw - 0.8);
    windows_across(w, y, back, -hw + 1, hw - 1, 1, {3.4, 0.7, 0.6});
    for (double side : {-1.0, 1.0}) {
        windows_along(w, y, hw * side, k.front + 1.6, back - 2.4);
        k.s.fittings.col = {0.55f, 0.58f, 0.58f};
        k.s.fittings.box({(hw + 0.02) * side, floor + 1, back - 1.3}, {0.08, 1.9, 0.8});
    }
}

// The deck that the tier's roof makes around the next one, with its rail and the stairs up to it.
void around(Bulker& k, size_t i, double roof)
{
    const auto& tiers = k.s.model.house.tiers;
    auto [hw, back] = tiers[i];
    Batch& lines = k.s.lines;
    bool top = i + 1 == tiers.size();
    // The lowest roof gets no rail from this branch. On the top tier the rail starts 4.45 aft of
    // the front instead of 0.1.
    if (i > 0) {
        double x = hw + 1.05, z = k.front + (top ? 4.45 : 0.1);
        rail(lines, {{-x, roof, z}, {-x, roof, back + 1.05}, {x, roof, back + 1.05}, {x, roof, z}}, RAIL);
    }
    // Must return here, as there is no further tier to read the width and back from.
    if (top) return;
    auto [next, next_back] = tiers[i + 1];
    for (double side : {-1.0, 1.0}) {
        double x = (next + 0.6) * side;
        // Climbs forward by one tier height over 3.6 m, keeping 0.6 outside the wall of the next
        // tier.
        stair(lines, {x, roof, next_back - 0.9}, {x, roof + TIER, next_back - 4.5}, 0.75, RAIL);
        if (i < 2) {
            double in = (next + 1.1) * side, out = (hw - 0.15) * side, aft = back - 0.15;
            rail(lines,
                {{in, roof, k.front + 0.15}, {out, roof, k.front + 0.15}, {out, roof, aft}, {0, roof, aft}},
                RAIL);
        }
    }
}

void bridge(Bulker& k)
{
    HouseFigures& f = k.s.model.house;
    Batch &b = k.s.structure, &fit = k.s.fittings, &lines = k.s.lines;
    // Needs the list of tiers filled: the wing supports start at the wall of the last one and
    // reach to 1 m inside the ship's side.
    double y = f.bridge_y, top = f.compass_y, inner = f.tiers.back().half_width, out = k.B / 2 - 1,
           z = k.front;

    wheelhouse(k.s, y, z);
    for (double side : {-1.0, 1.0}) {  // what carries the wings
        b.col = ENAMEL;
        for (double at : {0.3, 3.6})
            b.cyl({inner * side, y - 2.4, z + at}, {out * side, y - 0.3, z + at}, 0.16, 0.16, 8, false);
        b.box({(inner + out) / 2 * side, y - 0.42, z + 1.8}, {out - inner, 0.24, 0.3});
        fit.col = ENAMEL, fit.box({9.5 * side, top + 0.5, z - 0.6}, {0.12, 1, 0.12});
        fit.col = {0.2f, 0.21f, 0.22f},
        fit.cyl({9.5 * side, top + 1.15, z - 0.85}, {9.5 * side, top + 1.15, z - 0.45}, 0.24, 0.18, 10);
        lines.col = ENAMEL, lines.line({10.8 * side, top, z + 7.8}, {10.8 * side, top + 4.5, z + 7.8}, 0.05);
    }
    double x = 12.4, fore = z - 1.5, aft = z + 8.9;
    const dvec3 edge[] = {{-x, top, fore}, {x, top, fore}, {x, top, aft}, {-x, top, aft}};
    rail(lines, edge, RAIL, 1, true);

    compass_deck(k.s, k.gear, {0, top, z + 1.6});
    satellite_dome(b, {6.5, top, z + 6.8}, 0.75), satellite_dome(b, {-6.5, top, z + 7.2}, 0.45);
    // The foot agrees with the radar mast that house() enters in the model, 6 m aft of the front.
    radar_mast(k.s, k.gear, {0, top, z + 6}, f.radar_mast.top, k.tanker ? 0.6 : 1.6);
}

}

void house(Bulker& k)
{
    HouseFigures& f = k.s.model.house;
    double a = k.front, fb = k.fb;
    // Assigning the whole struct resets the members not named here, so the tiers, masts and funnel
    // have to be set after it.
    f = {.front = a, .deck_y = fb, .tier_height = TIER, .bridge_y = k.bridge_y};
    // Each entry is a half width, as a share of the beam, and the place of the back wall. With B
    // 32 they narrow from 13.76 to 11.71. The last two are alike, so those tiers stand flush.
    f.tiers = {{0.43 * k.B, a + 27.5}, {0.4 * k.B, a + 23.5}, {0.372 * k.B, a + 17.5},
        {0.366 * k.B, a + 16.5}, {0.366 * k.B, a + 16.5}};
    f.compass_y = f.bridge_y + 3.27;
    f.foremast = {{0, k.fcy, k.mast_z + 0.45}, k.lights.fore};
    f.radar_mast = {{0, f.compass_y, a + 6}, k.lights.after};
    // The foot is 9 m above the main deck: three tiers of 2.8 and another 0.6.
    f.funnel = {{0, fb + 3 * TIER + 0.6, a + 21}, f.bridge_y + 7.6};
    f.funnel_half_width = 3.6, f.funnel_half_length = 5;

    for (size_t i = 0; i < f.tiers.size(); ++i) {
        auto [hw, back] = f.tiers[i];
        // Tiers above the lowest get an overhang of 1.1. The top one ends 2 cm short of its full
        // height, at 13.98 over the main deck instead of 14.
        double floor = fb + TIER * double(i), over = i ? 1.1 : 0;
        bool top = i + 1 == f.tiers.size();
        tier(k.s.structure, {hw, a, back, floor, floor + TIER - (top ? 0.02 : 0), over, over});
        if (k.s.order.own) house_finish(k.s, {hw, a, back, floor, floor + TIER}, i == 0);
        windows(k, i, floor), around(k, i, floor + TIER);
    }
    bridge(k);
    // The casing runs from 15.5 to 26.5 aft of the front and ends at the funnel's foot. The
    // funnel, 5 to either side of 21, leaves half a metre at both ends; shift one and the other
    // must follow.
    engine_casing(k.s, {5.6, a + 15.5, a + 26.5, fb + TIER, f.funnel.foot.y},
        {f.funnel.foot, f.funnel.top, f.funnel_half_width, f.funnel_half_length, NAVY, GOLD, Role::gold});
}
