/*
 * Places machinery and small gear on a bulk carrier or tanker: round a hatch, on the forecastle
 * and on the after deck. Stock pieces go through put by their SmallGear kind, while shapes made
 * here go to draw, with a pose and a function that fills the layers in local coordinates.
 * Positions come from the hull's form and the house's figures in the ship's model, so after_deck
 * needs a house with at least one tier. Paired gear is placed in loops where side, -1 or 1, is a
 * factor on x.
 */
#include "engine/mesh/outlines.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/detail/machinery.h"
#include <algorithm>

// What the own bulk carrier and tanker carry on deck besides what every ship of their kind has.

using glm::dvec3, glm::dmat3;
using namespace GearPaint;
using namespace Palette;

namespace {

const dmat3 AHEAD(1), ASTERN = yaw(180);

// Hangs on a rail from the deck side.
void buoy_on_rail(OwnFittings& g, dvec3 rail)
{
    g.put(SmallGear::lifebuoy, {AHEAD, rail + dvec3(0, 0.72, -0.15)});
}

// Lifts the covers of the hatch behind it. Stands between the pipes that cross the deck and the cover's
// track.
void power_pack(GearLayers& l)
{
    constexpr Color TRIM = hex(0x173b49);
    Batch& m = l.machinery;
    m.col = TRIM, m.box({0, 0.17, 0}, {1.63, 0.34, 1.03}, dmat3(1), false);
    m.col = hex(0x638981), m.bbox({0, 0.77, 0}, {1.42, 0.94, 0.86}, 0.05);
    m.col = STEEL, m.box({0, 1.28, 0}, {1.56, 0.12, 1});
    l.fine.col = TRIM;
    for (int j = 0; j < 4; ++j) l.fine.box({0.72, 0.58 + 0.13 * j, 0}, {0.036, 0.064, 0.64});
    l.fine.col = hex(0xedb445);
    for (double x : {-0.59, 0.59}) l.fine.bar({x, 0.6, 0.45}, {x, 1.3, 0.45}, 0.05);
}

}

void OwnFittings::hatch(const Hatch& h)
{
    const double coaming = h.deck_y + h.coaming, hw = h.half_width;
    draw({dmat3(1), {0, 0, h.middle}}, [&](GearLayers& l) {
        Batch& b = l.gear;
        b.col = DECK_FIT.dark(0.62);  // the coaming's table, on which the covers rest
        b.box({0, coaming - 0.045, 0}, {2 * hw + 0.9, 0.08, h.length + 0.9});
        b.col = {0.07f, 0.07f, 0.08f}, b.box({0, h.top + 0.012, 0}, {0.1, 0.035, h.length + 0.45});
        for (double side : {-1.0, 1.0})  // what the covers roll on
            for (double z : {-0.288, 0.288}) {
                // h.length is taken as 0.74 of the pitch, so the rollers sit at 0.288 of the
                // pitch: 7.8 m either way for a hatch of 20 m.
                const double at = z / 0.74 * h.length, x = (hw + 0.37) * side;
                b.col = hex(0xedb445), b.box({x, coaming + 0.55, at}, {0.12, 0.34, 0.7});
                b.col = DARK;
                b.cyl({x, coaming + 0.55, at}, {x + 0.14 * side, coaming + 0.55, at}, 0.107, 0.107, 7);
            }
    });
    const double pitch = h.length / 0.74;
    for (double side : {-1.0, 1.0}) {
        dmat3 out(1);
        // Mirrors x to port instead of turning the pack round, so its slats face outboard on both
        // sides while its after face stays aft.
        out[0] *= side;
        // For a hatch of 20 m the pitch is 27 m and the pack stands 10.7 m ahead of the middle,
        // 0.7 m beyond the hatch's end.
        draw({out, {(hw + 1.3) * side, h.deck_y, h.middle - 0.395 * pitch}}, power_pack);
        for (double end : {-1.0, 1.0}) {
            put(SmallGear::jack,
                {yaw(side > 0 ? 0 : 180), {hw * side, coaming - 0.96, h.middle + end * (h.length / 2 - 1)}});
            put(SmallGear::manhole,
                {dmat3(1), {(ship.B / 2 - 4.6) * side, h.deck_y, h.middle + end * h.length / 4}}, DECK_FIT);
        }
    }
}

void OwnFittings::forecastle(const Forecastle& f)
{
    const HullForm& h = ship.model.hull;
    // The breakwater must stay inside the narrowing bow: half is the hull's half-breadth at its
    // after edge less 2 m, and the smaller limit wins.
    const double y = f.deck_y, half = h.half(ship.L / 2 - 16.2, ship.D + h.fc_h) - 2;
    breakwater({f.bow + 15.4, f.bow + 16.2, y, std::min(ship.B / 2 - 6.5, half), 1.3, f.breakwater});
    for (int k = 0; k < 6; ++k)
        put(SmallGear::hoop, {dmat3(1), {0, y + 2.4 + 0.9 * k, f.mast_z + 0.98}}, ENAMEL);
    draw({dmat3(1), {-1.6, y, f.bow + 13.1}}, [](GearLayers& l) { coil(l, 0.55, ROPE); });
    for (double side : {-1.0, 1.0}) {
        put(SmallGear::flood, {yaw(90), {0.85 * side, y + 7.55, f.mast_z + 0.15}});
        buoy_on_rail(*this, {(ship.B / 2 - 8) * side, y, f.front - 0.15});
        put(SmallGear::hydrant, {yaw(-90 * side), {(ship.B / 2 - 7.2) * side, y, f.front - 2.1}});
        draw({yaw(side > 0 ? 0 : 180), {5.9 * side, y, f.bow + 13.3}}, ::mooring_winch);
    }
}

void OwnFittings::after_deck(const AfterDeck& d)
{
    const HullForm& h = ship.model.hull;
    const HouseFigures& f = ship.model.house;
    const double y = d.deck_y, z = d.stern, w = d.scale, wall = f.tiers.front().back;
    for (double side : {-1.0, 1.0}) {
        // Half the hull's breadth at deck level, so many metres forward of the transom; shell(10)
        // therefore belongs with z - 10.
        auto shell = [&](double ahead) { return h.half(h.x_tr + ahead, ship.D); };
        roller({11 * w * side, y, z - 2.4}), roller({(shell(10) - 2.2) * side, y, z - 10});
        put(SmallGear::ufair, {facing({side, 0, 0.7}), {(shell(2.5) - 0.9) * side, y, z - 2.5}});
        buoy_on_rail(*this, {4.5 * side, y, z - 0.25});
        const dvec3 bollard{(shell(10) - 2.2) * side, y + 0.6, z - 10};
        draw({}, [&](GearLayers& l) {  // from the winch round its roller and out through the chock
            // The first rope ends at the roller's forward side, 0.28 m off its middle, and the
            // second leaves from its outboard side, so the lead seems to pass round it.
            rope(l, {(9 * w + 0.5) * side, y + 0.6, z - 6.7}, bollard - dvec3(0, 0, 0.28), ROPE);
            rope(l, bollard + dvec3(0.26 * side, 0, 0), {(shell(5) - 0.1) * side, y + 0.4, z - 5}, ROPE);
        });
        draw({dmat3(1), {11.5 * w * side, y, z - 9}}, [](GearLayers& l) { coil(l, 0.6, ROPE2); });
        put(SmallGear::hydrant, {ASTERN, {7.5 * w * side, y, wall + 0.4}});
        hosebox({5 * w * side, y, wall + 0.3}, {0, 0, 1});
        // A short after deck would put the vent into the house: with z = 90 and wall = 80 it moves
        // from 79.5 to 81.2.
        vent({4.2 * side, y, std::max(z - 10.5, wall + 1.2)}, ENAMEL, 1.5);
        gooseneck({9.8 * w * side, y, wall + 1}, side > 0 ? 0 : 180, ENAMEL);
        // The buoys hang over tier k, so their height is k + 1 tiers; a low house has no tier 3
        // and skips it.
        for (size_t k : {1u, 3u})
            if (k < f.tiers.size())
                buoy_on_rail(*this,
                    {(f.tiers[k].half_width - (k == 1 ? 1 : 3.5)) * side, y + f.tier_height * double(k + 1),
                        f.tiers[k].back + 1.05});
    }
    draw({dmat3(1), {12.2 * w - 0.75, d.boat_deck, d.rescue_boat + 3.2}}, [](GearLayers& l) {  // of the davit
        l.machinery.col = ENAMEL, l.machinery.bbox({0, 0.45, 0}, {0.6, 0.9, 0.9}, 0.04, dmat3(1), false);
        l.machinery.col = HYD, l.machinery.cyl({0, 1.1, -0.35}, {0, 1.1, 0.35}, 0.2, 0.2, 10);
    });
    draw({dmat3(1), {13.6 * w, d.boat_deck + 2.25, d.rescue_boat}}, [](GearLayers& l) {  // on its fall
        l.fine.col = {0.95f, 0.55f, 0.1f}, l.fine.bbox({}, {0.3, 0.42, 0.22}, 0.03);
        l.fine.col = DARK, l.fine.torus({0, -0.33, 0}, {1, 0, 0}, 0.11, 0.03, 10, 4);
    });
}
