/*
 * Builds an offshore supply vessel: house, bridge and uptakes crowded onto a raised fore part, and
 * a long open cargo deck behind. The position `back` divides the two; it ends the raised hull and
 * starts the cargo. The house rises in stages, and the height returned for its upper part carries
 * the bridge and sets the lower limits for uptakes and after mast. Sidelights are placed before
 * the masts because the forward mast must rise well above them.
 */
#include "scenes/ships/boats.h"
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
constexpr Color SHEATHING{0.3f, 0.31f, 0.3f}, CRASH{0.85f, 0.65f, 0.12f}, BOX{0.55f, 0.56f, 0.55f};

// Long, low and open, between rails that stop what slides.
void cargo_deck(Trader& t, double from)
{
    Batch &b = t.s.structure, &fit = t.s.fittings;
    // Half a metre inside the ship's side; rails, posts and bulwark are all placed from this x.
    double fb = t.fb, to = t.stern - 0.3, x = t.B / 2 - 0.5;
    b.key = Role::canvas, b.col = {0.4f, 0.33f, 0.24f};  // planks on the steel
    b.box({0, fb + 0.08, (from + to) / 2}, {t.B - 2.4, 0.16, to - from - 0.6}, dmat3(1), false);
    b.key = Role::paint;
    for (double side : {-1.0, 1.0}) {
        b.col = CRASH, b.box({x * side, fb + 2.9, (from + to) / 2}, {0.4, 0.3, to - from});
        fit.col = CRASH;
        // Posts reach 2.8 m and the rail's underside is at 2.75, so they overlap slightly and no
        // gap shows.
        for (double z = from + 2; z < to - 0.8; z += 3)
            fit.box({x * side, fb + 1.4, z}, {0.35, 2.8, 0.35}, dmat3(1), false);
        b.col = t.paint.hull, b.box({(x + 0.35) * side, fb + 0.6, (from + to) / 2}, {0.12, 1.2, to - from});
        fit.col = MACH,
        fit.cyl(
            {x * 0.55 * side, fb + 0.7, from + 1.2}, {x * 0.8 * side, fb + 0.7, from + 1.2}, 0.5, 0.5, 10);
    }
    for (auto [u, z] : {std::pair(-0.18, 14.0), std::pair(0.0, 21.0), std::pair(0.18, 28.0)}) {
        // 1.46 is the plank thickness of 0.16 plus half the box height of 2.6, so the boxes rest
        // on the planks. They are 6 m long and 7 m apart, which leaves a metre between them.
        const dvec3 at{u * t.B, fb + 1.46, from + z};
        b.col = u == 0 ? Color{0.16f, 0.3f, 0.5f} : BOX, b.box(at, {2.4, 2.6, 6}, dmat3(1), false);
        // Takes the colour just set on the other batch, so the frame is a darker shade of its own
        // box.
        fit.col = b.col.dark(0.8);
        for (double end : {-2.9, 0.0, 2.9})
            for (double side : {-1.0, 1.0})
                fit.box(at + dvec3(1.2 * side, 0, end), {0.12, 2.6, 0.2}, dmat3(1), false);
    }
    b.col = MACH,
    b.cyl({-x + 2, fb + 0.16, from + 24}, {-x + 2, fb + 3.4, from + 24}, 1.3, 1.3, 12);  // a tank for the rig
}

void bridge(Trader& t, double y, double z)
{
    // The depth of 10 m is repeated in the 10.03 below, which lays the glass on the after wall.
    // Change both together.
    enclosed_bridge(t.s, y, z, 10, t.B / 2 - 0.5);
    // She is steered from its after end when she works at a rig: glass all around.
    t.s.windows.box({0, y + 1.9, z + 10.03}, {t.B - 1.8, 1.4, 0.06}, Inst::GLASS);
}

void uptakes(Trader& t, double foot, double top, double z)
{
    Batch &b = t.s.structure, &fit = t.s.fittings;
    for (double side : {-1.0, 1.0}) {
        double x = 0.3 * t.B * side;
        b.col = t.paint.funnel, b.box({x, (foot + top) / 2, z}, {1.6, top - foot, 2.4}, dmat3(1), false);
        // The band is 0.03 m proud of the casing on each side, so the two surfaces don't coincide
        // and flicker.
        b.col = t.paint.band, b.box({x, top - 1.2, z}, {1.66, 0.8, 2.46});
        fit.col = {0.05f, 0.05f, 0.055f}, fit.cyl({x, top, z}, {x, top + 0.9, z + 0.2}, 0.35, 0.35, 8);
    }
}

}

void supply_vessel(Slipway& s, Fittings& gear)
{
    // For a length of 80 m, front is -30.4 and back is -11.2.
    double L = s.L, front = -L / 2 + 0.08 * L + 3.2, back = -L / 2 + 0.36 * L;
    HullForm h = form_of(s, Trader::fine);
    // x_b counts forward and z aft, hence the minus sign.
    h.fc_h = TIER, h.x_b = -back, h.bw_h = 1.1, h.tr_dk = 1;  // the whole fore part stands a deck higher
    Trader t = lay_keel(s, gear, h, SHEATHING, s.order.seed % 2 ? 0 : 2);
    cargo_deck(t, back);

    // The upper house stops 6.5 m short of `back`. The uptakes and the boats stand on the roof of
    // the lower house in that space.
    double low = t.fcy + TIER, upper = back - 6.5, half = t.B / 2 - 1.6;
    deck_house(s,
        {.front = front, .back = back - 0.4, .half_width = half, .floor = t.fcy, .tiers = 1, .height = TIER});
    // The result is the height on which the bridge is set.
    double by = deck_house(s,
        {.front = front + 0.5,
            .back = upper,
            .half_width = half - 0.4,
            .floor = low,
            .tiers = 2,
            .height = TIER,
            .flush = 0,
            .bridge = 10.5});
    bridge(t, by, front + 1);
    uptakes(t, low, by + 2.6, back - 2.4);
    davit_boats(s, {half - 0.6, low + 1.8, back - 3.4 - 1.4}, 5);
    fore_gear(t, 0.7), rudder_and_propeller(s);

    LightRef r = lights(t, t.fb);
    double fore_z = t.bow + 0.03 * L + 1.5, after_z = front + 8.5;
    r.side = sidelights(s, {t.B / 2 - 0.25, by + 0.8, front + 2.4});
    // Keeps the sidelights within three quarters of the mast's height above t.fb. Sidelights 12 m
    // up ask for 16.4 m, more than the 12.4 m that a beam of 12 m or more asks for.
    double fore = std::max(t.fb + std::clamp(t.B, 6.0, 12.0) + 0.4, t.fb + (r.side.y - t.fb) / 0.75 + 0.4),
           after = std::max(fore + 4.9, by + 8.2);
    r.mf = foremast(s, gear, {0, t.fcy, fore_z + 0.4}, fore, 0.35);
    radar_mast(s, gear, {0, by + 3.1, after_z}, after);
    // With the 0.1 added here, the after light is at least 5 m above the height asked of the
    // foremast.
    r.am = {0, after + 0.1, after_z};
    r.stern = sternlight(t, t.fb, 3.2), r.aft_anchor = r.stern + dvec3(0, 0.9, 0);
    r.special = true;
    s.model.lights = r;
}
