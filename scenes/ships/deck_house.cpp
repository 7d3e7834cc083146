/*
 * Builds a superstructure from a given floor up: stacked tiers with windows, galleries and stairs,
 * then the compass platform, the engine casing and the bridge's wings. deck_house also writes the
 * tiers, the front and the bridge's height into the model's HouseFigures, and engine_casing adds
 * the funnel's paint, so that later steps can read them. Walls go to the structure batch, small
 * parts to the fittings and rails to the lines.
 */
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/fittings.h"
#include "scenes/ships/house.h"
#include <algorithm>

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

constexpr Color LOUVRE{0.05f, 0.05f, 0.055f};

void openings(Slipway& s, const DeckHouse& h, double floor, bool ahead)
{
    Inst& w = s.windows;
    double hw = h.half_width, y = floor + 0.58 * h.height, length = h.back - h.front;
    if (ahead) windows_across(w, y, h.front, -hw + 0.8, hw - 0.8, -1, {hw > 4 ? 2.4 : 1.6});
    windows_across(w, y, h.back, -hw + 0.8, hw - 0.8, 1, {3, 0.7, 0.6});
    s.fittings.col = {0.55f, 0.58f, 0.58f};
    for (double side : {-1.0, 1.0}) {
        windows_along(w, y, hw * side, h.front + 1.2, h.back - 2.4, {length > 8 ? 2.5 : 1.8, 0.78, 0.66});
        s.fittings.box({(hw + 0.02) * side, floor + 1, h.back - 1.3}, {0.08, 1.9, 0.8});
    }
}

// Around the tier whose roof this deck is.
void gallery(Slipway& s, const DeckHouse& h, double deck, double from)
{
    double x = h.half_width + h.overhang - 0.05, aft = h.back + h.overhang - 0.05;
    rail(s.lines, {{-x, deck, from}, {-x, deck, aft}, {x, deck, aft}, {x, deck, from}}, RAIL);
}

}

double deck_house(Slipway& s, const DeckHouse& h)
{
    HouseFigures& f = s.model.house;
    f.front = h.front, f.deck_y = h.floor, f.tier_height = h.height;
    f.tiers.assign(size_t(h.tiers), {h.half_width, h.back});
    // The stair stands in the middle of the overhang and runs at most 3.6 m; a house 5 m long gets
    // 3 m.
    double run = std::min(3.6, h.back - h.front - 2), at = h.half_width + 0.5 * h.overhang;
    for (int i = 0; i < h.tiers; ++i) {
        // Tiers below h.flush have no overhang, so neither gallery nor stair: with flush = 2, i =
        // 0 and 1 are plain and i = 2 is the first that can have them.
        double floor = h.floor + h.height * i, roof = floor + h.height, out = i >= h.flush ? h.overhang : 0;
        bool top = i + 1 == h.tiers;
        tier(s.structure, {h.half_width, h.front, h.back, floor, roof - (top ? 0.02 : 0), out, out, h.color});
        openings(s, h, floor, i >= h.blind);
        if (out > 0) gallery(s, h, roof, h.front + (top ? h.bridge + 0.2 : 0.1));
        // A stair 0.7 m wide needs an overhang of at least 0.8 m.
        if (i < h.flush || out < 0.8) continue;
        for (double side : {-1.0, 1.0})
            stair(s.lines, {at * side, floor, h.back - 1}, {at * side, roof, h.back - 1 - run}, 0.7, RAIL);
    }
    return f.bridge_y = h.floor + h.height * h.tiers;
}

void compass_deck(Slipway& s, Fittings& gear, dvec3 at)
{
    Batch& fit = s.fittings;  // one reads the compass from below, through a periscope
    fit.col = ENAMEL, fit.cyl(at, at + dvec3(0, 1.1, 0), 0.26, 0.2, 10);
    fit.col = {0.72f, 0.58f, 0.26f}, fit.ball(at + dvec3(0, 1.2, 0), 0.24, 10, 4);
    dvec3 foot = at + dvec3(-3.4, 0, -0.2);
    s.structure.col = ENAMEL, s.structure.cyl(foot, foot + dvec3(0, 2.2, 0), 0.2, 0.16, 8, false);
    fit.col = ENAMEL, fit.box(foot + dvec3(0, 2.35, 0), {0.55, 0.34, 0.6});
    scanner(s, gear, foot + dvec3(0, 2.52, 0), 4.4);
}

void engine_casing(Slipway& s, const Casing& c, const Funnel& f)
{
    Batch &b = s.structure, &fit = s.fittings;
    double x = c.half_width - 0.1, fore = c.front + 0.1, aft = c.back - 0.1;
    tier(b, {c.half_width, c.front, c.back, c.floor, c.top});
    rail(s.lines, {{-x, c.top, fore}, {-x, c.top, aft}, {x, c.top, aft}, {x, c.top, fore}}, RAIL);
    funnel(b, f);
    s.model.house.funnel_paint = f.body, s.model.house.funnel_band = f.band;
    // Scales the vents to a narrow casing, never above full size: a half-width of 2.8 m gives 0.5.
    // Heights shrink along with the sizes, so the head stays on its pipe.
    double k = std::min(1.0, c.half_width / 5.6);
    for (double side : {-1.0, 1.0}) {  // the engine room's air
        dvec3 foot{(c.half_width - 1.2 * k) * side, c.top, c.front + 1.5 * k};
        fit.col = ENAMEL, fit.cyl(foot, foot + dvec3(0, 2.6 * k, 0), 0.55 * k, 0.55 * k, 10, false);
        fit.bbox(foot + dvec3(0, 2.9, -0.2) * k, dvec3(1.3, 0.8, 1.5) * k, 0.08);
        fit.col = LOUVRE, fit.box(foot + dvec3(0, 2.9, -0.97) * k, dvec3(1, 0.55, 0.04) * k);
    }
}

void winged_bridge(Slipway& s, const WingedBridge& w)
{
    enclosed_bridge(s, w.y, w.front, w.depth, w.inner, w.color);
    Batch& b = s.structure;
    // Wings reach at most 4 m aft of the front, less if the bridge itself is shallower.
    double fore = w.front + 0.5, aft = std::min(w.front + 4, w.front + w.depth), middle = (fore + aft) / 2,
           length = w.outer - w.inner;
    // The enclosed bridge is already built here; without room for half a metre of wing it stands
    // alone.
    if (length < 0.5) return;
    for (double side : {-1.0, 1.0}) {
        double x = (w.inner + length / 2) * side, out = w.outer * side, in = w.inner * side;
        b.col = w.color;
        b.box({x, w.y - 0.1, middle}, {length, 0.2, aft - fore});
        b.box({x, w.y + 0.55, fore}, {length, 1.1, 0.07}),
            b.box({out, w.y + 0.55, middle}, {0.07, 1.1, aft - fore});
        rail(s.lines, {{out, w.y, aft}, {in, w.y, aft}}, RAIL);
        if (length > 1.5)
            b.bar({in * 0.98, w.y - 1.9, middle}, {(w.outer - 0.4) * side, w.y - 0.2, middle}, 0.2);
    }
}
