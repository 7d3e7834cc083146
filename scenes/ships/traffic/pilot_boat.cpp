/*
 * Builds a pilot boat: a small hull with one glazed cabin on deck, rubber along her sides and a
 * single mast for her lights. pilot_boat() lays the keel, fixes the cabin's ends and half width
 * from the boat's length and beam, and passes that Cabin to walls(), frames() and roof(), which
 * measure from it and so stay in line. Heights count from the deck at t.fb. The mast is planted
 * between the stays that roof() draws, and the lights are placed from mast and cabin at the end.
 */
#include "engine/mesh/outlines.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/house.h"
#include "scenes/ships/lettering.h"
#include "scenes/ships/ships.h"
#include "scenes/ships/traffic/small_craft.h"
#include <algorithm>

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

constexpr Color CABIN = hex(0xf86a14), FRAME = hex(0x1a242c), PANE = hex(0x153448);

// An orange cabin with a glazed band all round, its windscreen leaning forward.
struct Cabin {
    double front, back, half;  // z, z, m
    // Worked out once, when the struct is made from front, back and half; changing those later
    // would leave these two behind.
    double middle = (front + back) / 2, length = back - front;
};
constexpr double SILL = 1.08, HEAD = 2.25, RAKE = 0.34;  // m above the deck; m forward

void walls(Trader& t, const Cabin& c)
{
    Batch& b = t.s.structure;
    double fb = t.fb, w = c.half;
    // Corners get fewer segments on a far boat. The rings share one n, so that their points match
    // when lofted.
    int n = t.s.order.far ? 1 : 3;
    auto ring = [&](double y, double half, double rake) {
        // Moving the centre forward by half the rake and adding the other half to the half length
        // leaves the after wall upright: a cabin from -4 to 2 has its upper ring from -4.34 to 2.
        return rrect(0, fb + y, c.middle - rake / 2, half, (c.length + rake) / 2, 0.32, 0, n);
    };
    // Orange wall and glass use the same ring at SILL, so they meet without a gap.
    b.col = CABIN, b.loft(std::array{ring(0, w + 0.08, 0), ring(SILL, w, 0)});
    b.key = Role::glass, b.col = PANE, b.loft(std::array{ring(SILL, w, 0), ring(HEAD, w, RAKE)});
    b.key = Role::paint, b.col = FRAME;
    // The roof reaches 0.48 m ahead of `front`, and so 0.14 m beyond the head of the leaning
    // windscreen.
    b.bbox({0, fb + 2.27, c.middle - 0.15}, {2 * w + 0.36, 0.15, c.length + 0.66}, 0.05);
    b.col = ENAMEL, b.bbox({0, fb + 2.38, c.middle - 0.15}, {2 * w + 0.3, 0.11, c.length + 0.6}, 0.04);
}

void frames(Trader& t, const Cabin& c)
{
    Batch& f = t.s.fittings;
    double fb = t.fb, w = c.half;
    for (int k = -2; k <= 2; ++k) {
        double x = (w - 0.26) * k / 2;
        f.col = FRAME;
        f.bar({x, fb + SILL, c.front - 0.03}, {x, fb + HEAD, c.front - RAKE - 0.03}, 0.1);
        // The middle post is left out aft, where the door is.
        if (k != 0) f.bar({x, fb + SILL, c.back + 0.02}, {x, fb + HEAD, c.back + 0.02}, 0.09);
        // Five posts enclose four panes, so the last post has no wiper beside it.
        if (k == 2) continue;
        t.s.lines.col = BLACK;  // wipers
        double pane = (w - 0.26) / 2;
        // The wiper leans with the glass: the rake is 0.34 m over a height of 1.17 m, and the two
        // ends both stay about 0.07 m in front of it.
        t.s.lines.line({x + 0.5 * pane, fb + SILL + 0.05, c.front - 0.08},
            {x + 0.8 * pane, fb + SILL + 0.75, c.front - 0.29}, 0.03);
    }
    for (double side : {-1.0, 1.0}) {
        double x = (w + 0.01) * side;
        for (int k = 0; k < 6; ++k) {
            double z = c.front + 0.35 + (c.length - 0.7) * k / 5;
            // k % 5 is 0 for the first and last of the six posts, which become broad corners in
            // the cabin's colour; the four between are thin and dark.
            f.col = k % 5 ? FRAME : CABIN;
            f.box({x, fb + (SILL + HEAD) / 2, z}, {0.07, HEAD - SILL, k % 5 ? 0.1 : 0.22});
        }
        f.col = FRAME, f.box({x, fb + SILL + 0.03, c.middle}, {0.08, 0.07, c.length - 0.5});
        f.box({(w + 0.09) * side, fb + 0.11, c.middle}, {0.06, 0.07, c.length - 0.5});
        f.col = hex(0x101924);
        wall_text(f, "PILOT", {yaw(90 * side), {(w + 0.085) * side, fb + 0.28, c.middle - 0.3}}, 0.62,
            hex(0x101924));
        // Role::paint is set after the lettering, so the lifebuoy does not depend on the role that
        // was left in the batch.
        f.key = Role::paint, side_lifebuoy(f, {(w + 0.16) * side, fb + 0.62, c.back - 0.7});
    }
    // The door's panel and pane stand 0.02 m proud of this frame and so stay visible.
    f.col = FRAME, f.box({0, fb + 0.98, c.back + 0.03}, {0.87, 1.92, 0.08});
    f.col = CABIN, f.box({0, fb + 0.55, c.back + 0.06}, {0.7, 0.95, 0.06});
    f.key = Role::glass, f.col = PANE, f.box({0, fb + 1.5, c.back + 0.06}, {0.69, 0.78, 0.06});
    f.key = Role::paint;
}

// Hand rails, radar and aerials; the pilot holds on to the rails on his way forward.
void roof(Trader& t, const Cabin& c)
{
    Batch& b = t.s.structure;
    // `y` is the top of the roof slab; what stands up here is measured from it.
    double y = t.fb + 2.43, radar = c.front + 1;
    for (double side : {-1.0, 1.0}) {
        double x = (c.half - 0.12) * side;
        rail(t.s.lines, {{x, y, c.front + 0.25}, {x, y, c.back - 0.31}}, RAIL, 0.32);
        // The two stays meet on the centreline 0.6 m aft of the cabin's middle, where pilot_boat()
        // sets the light pole; move both together.
        b.col = ENAMEL, b.bar({0.7 * side, y, c.middle + 0.6}, {0, y + 1.5, c.middle + 0.6}, 0.09);
        t.s.lines.col = ENAMEL;
        t.s.lines.line({1.05 * side, y, c.back - 0.4}, {1.05 * side, y + 1.8, c.back - 0.2}, 0.03);
    }
    b.col = ENAMEL, b.cyl({0, y, radar}, {0, y + 0.46, radar}, 0.24, 0.19, 10);
    t.s.fittings.col = {0.93f, 0.93f, 0.92f};
    t.s.fittings.bbox({0, y + 0.56, radar}, {1.85, 0.16, 0.27}, 0.05, yaw(14));
    t.s.fittings.col = MACH, t.s.fittings.cyl({0.7, y, radar}, {0.7, y + 0.3, radar}, 0.05, 0.05, 6);
    t.s.fittings.cyl({0.7, y + 0.36, radar - 0.2}, {0.7, y + 0.36, radar + 0.12}, 0.16, 0.12, 8);
}

// She lies alongside moving ships: rubber all the way round.
void fenders(Trader& t)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    const HullForm& h = t.h;
    b.key = Role::rubber, b.col = {0.08f, 0.08f, 0.08f};
    for (double side : {-1.0, 1.0}) {
        // A point beside the hull: `xl` is measured forward, against z, `out` outwards from the
        // hull's half breadth, and `y` from the deck. A negative `out` lies inboard.
        auto edge = [&](double xl, double out, double y) {
            return dvec3((h.half(xl, t.s.D) + out) * side, t.fb + y, -xl);
        };
        double step = 0.06 * t.L, aft = h.x_tr + 0.1;
        // Short straight pieces follow the curve of the side. The last one is cut off at `aft`, so
        // the rubber does not run past the transom.
        for (double xl = h.x_b; xl > aft; xl -= step)
            b.cyl(edge(xl, 0.1, -0.1), edge(std::max(xl - step, aft), 0.1, -0.1), 0.16, 0.16, 7);
        for (int k = 0; k < 9; ++k) {
            // Nine upright fenders, evenly spaced about midships from 0.328 of the length forward
            // to as much aft.
            double xl = (4 - k) * 0.082 * t.L;
            f.key = Role::rubber, f.col = hex(0x202932);
            f.cyl(edge(xl, 0.12, -0.66), edge(xl, 0.2, -0.17), 0.13, 0.13, 8);
            f.key = Role::paint, f.col = hex(0xffd071);
            f.box(edge(xl + 0.35, 0.27, -0.1), {0.03, 0.09, 0.2});
        }
        // These places are given in z, so the sign turns for edge(); the bitts stand 0.55 m inside
        // the deck's edge.
        for (double z : {-0.3 * t.L, 0.38 * t.L}) t.gear.bitt(edge(-z, -0.55, 0), 0, 0.3);
    }
    b.key = Role::paint;
}

}

void pilot_boat(Slipway& s, Fittings& gear)
{
    Trader t = lay_keel(s, gear, Trader::fine, {0.35f, 0.36f, 0.36f}, 3);
    // The cabin covers the length from 30 to 72 percent aft of the bow and 70 percent of the beam,
    // which leaves a side deck to walk on.
    const Cabin c{t.bow + 0.3 * t.L, t.bow + 0.72 * t.L, 0.35 * t.B};
    walls(t, c), frames(t, c), roof(t, c), fenders(t), deck_rails(t);

    // Under the masthead light hang the white and the red one of a pilot on duty.
    double top = std::max(t.fb + 2.5 + 2 * ColregLights::v_sep(t.L), t.fb + 4.5);
    // `top` allows for two gaps between three lights, starting 2.5 m above the deck, and is never
    // below 4.5 m: a gap of 1 m gives just 4.5, one of 2 m gives 6.5.
    dvec3 mast = light_pole(s, {0, t.fb + 2.4, c.middle + 0.6}, top, 0.08),
          side = sidelights(s, {c.half + 0.22, t.fb + 2.66, c.front + 0.8});  // over her bow
    s.fittings.col = ENAMEL, s.fittings.box({0, t.fb + 2.05, c.back + 0.1}, {0.2, 0.14, 0.16});
    s.model.lights = one_mast(t, mast, side, {0, t.fb + 2.05, c.back + 0.2});
    // The bridge is at deck level, as this cabin stands straight on the main deck.
    s.model.house = {.front = c.front, .deck_y = t.fb, .tier_height = 2.4, .bridge_y = t.fb};
}
