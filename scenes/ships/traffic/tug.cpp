/*
 * Assembles a harbour tug from one plan, TugPlan, which holds the measures, the livery and the
 * batches that each builder draws into. The seed picks the livery, and a length of 30 m or more
 * makes the tug a big one, with two funnels instead of one. The deckhouse carries the upper deck,
 * the wheelhouse stands above that on a pedestal, and mast and funnels are placed from the
 * wheelhouse. At the end the lights and house measures are recorded in the model, using the same
 * plan values as the geometry so that lamps and brackets agree.
 */
#include "engine/mesh/outlines.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/house.h"
#include "scenes/ships/ships.h"
#include "scenes/ships/traffic/frame.h"
#include "scenes/ships/traffic/tug_parts.h"

using glm::dvec3, glm::dvec2;
using namespace Palette;

// clang-format off
static constexpr TugPaint LIVERIES[] = {
    // hull                strake                house                 funnel                top                   deck
    {{0.07f, 0.07f, 0.08f}, {0.86f, 0.36f, 0.08f}, {0.92f, 0.92f, 0.9f},  {0.86f, 0.36f, 0.08f}, {0.06f, 0.06f, 0.06f}, {0.3f,  0.33f, 0.31f}},
    {{0.07f, 0.15f, 0.3f},  {0.92f, 0.92f, 0.9f},  {0.92f, 0.92f, 0.9f},  {0.07f, 0.15f, 0.3f},  {0.06f, 0.06f, 0.06f}, {0.36f, 0.2f,  0.16f}},
    {{0.55f, 0.1f,  0.08f}, {0.92f, 0.92f, 0.9f},  {0.93f, 0.93f, 0.91f}, {0.92f, 0.92f, 0.9f},  {0.55f, 0.1f,  0.08f}, {0.3f,  0.33f, 0.31f}},
};
// clang-format on

Color TugPaint::waist() const
{
    // Picks a trim colour that stands out from the pale house. The weighted sum is the brightness
    // of the funnel colour: orange gives 0.45 and blue 0.14, so both are used, while white gives
    // 0.92 and falls back to the hull colour.
    return 0.2126f * funnel.r + 0.7152f * funnel.g + 0.0722f * funnel.b < 0.64f ? funnel : hull;
}

static void wheelhouse(TugPlan& t)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    Inst& panes = t.s.windows;
    constexpr double RAKE = 0.45, HIGH = 3;  // the front leans forward
    // The tilt is about 8.5 degrees, from 0.45 m of lean over 3 m of height. The panes are turned
    // by the same angle to lie flat on the wall.
    double y = t.floor, z0 = t.bridge_front, z1 = t.bridge_back, w = t.bridge_half, middle = (z0 + z1) / 2,
           tilt = std::atan(RAKE / HIGH);
    b.col = t.paint.house;
    // The pedestal is narrower than the wheelhouse, 0.8 w to each side, and its windows below use
    // the same 0.8.
    b.box({0, t.upper + t.pedestal / 2, (z0 + 0.6 + z1) / 2}, {1.6 * w, t.pedestal, z1 - z0 - 0.6},
        glm::dmat3(1), false);
    for (double side : {-1.0, 1.0})
        windows_along(
            panes, t.upper + 0.55 * t.pedestal, 0.8 * w * side, z0 + 1.2, z1 - 0.8, {1.6, 0.5, 0.4});
    // The profile is given as z and y. Its foot starts 0.45 m farther aft than its top, and since
    // the bow is at negative z this makes the front lean forward.
    const dvec2 wall[] = {{z0 + RAKE, y}, {z0, y + HIGH}, {z1, y + HIGH}, {z1, y}};
    b.prism(wall, -w, w, 0.08);
    b.col = t.paint.house.dark(0.97), b.bbox({0, y + 3.08, middle}, {2 * w + 0.3, 0.16, z1 - z0 + 0.3}, 0.05);

    const glm::dmat3 raked = turn_x(-tilt);
    // `front` is where the sloping wall passes the middle of the panes: at 1.8 m up, 0.18 m behind
    // z0, less 0.02 to bring the glass outside.
    double width = (2 * w - 0.5) / 5, front = z0 + RAKE * (1 - 1.8 / HIGH) - 0.02;
    for (int i = -2; i <= 2; ++i) {
        panes.box({width * i, y + 1.8, front}, {width - 0.12, 1.62, 0.06}, Inst::GLASS, raked);
        t.s.lines.col = BLACK;
        t.s.lines.line({width * i, y + 2.6, z0 - 0.02}, {width * (i + 0.3), y + 1.5, front - 0.02}, 0.03);
    }
    double from = z0 + 0.55, to = z1 - 1.1;
    for (double side : {-1.0, 1.0}) {
        double x = (w + 0.01) * side;
        // One long pane serves the whole side. The three posts after it are thicker than the glass
        // and divide it into four.
        panes.box({x, y + 1.8, (from + to) / 2}, {0.06, 1.5, to - from}, Inst::GLASS);
        f.col = t.paint.house;
        for (int i = 1; i < 4; ++i) f.box({x, y + 1.8, from + (to - from) * i / 4}, {0.1, 1.55, 0.1});
        f.col = {0.6f, 0.62f, 0.63f}, f.box({x, y + 1.02, z1 - 0.55}, {0.08, 2, 0.75});
        f.key = Role::glass, f.col = GLASS, f.box({x + 0.03 * side, y + 1.5, z1 - 0.55}, {0.06, 0.6, 0.45});
        f.key = Role::paint, f.col = t.paint.waist();
        f.box({x, y + 2.82, middle}, {0.05, 0.18, z1 - z0 - 0.1});
        // Lower down the front wall has moved aft, so this band is shorter than the upper one and
        // starts 0.475 m behind z0; otherwise it would stick out in front.
        f.box({x, y + 0.34, (z0 + RAKE + z1) / 2}, {0.05, 0.18, z1 - z0 - 0.5});
    }
    panes.box({0, y + 1.8, z1 + 0.01}, {2 * w - 0.8, 1.4, 0.06}, Inst::GLASS);
    f.col = t.paint.house;
    for (double x : {-0.55, 0.0, 0.55}) f.box({x * w, y + 1.8, z1 + 0.03}, {0.1, 1.45, 0.08});
    f.col = t.paint.waist(), f.box({0, y + 2.82, z1 + 0.02}, {2 * w - 0.1, 0.18, 0.05});
    f.box({0, y + 2.9, z0 - 0.45}, {2 * w, 0.07, 0.8}, turn_x(0.12));  // sun visor

    double r = w - 0.14;
    // An open line, from the port front around the after end to the starboard front; no rail
    // crosses the front.
    rail(t.s.lines, {{-r, t.roof, z0 + 0.4}, {-r, t.roof, z1}, {r, t.roof, z1}, {r, t.roof, z0 + 0.4}}, RAIL,
        0.86);
}

void tug_house(TugPlan& t)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    double middle = (t.front + t.back) / 2, length = t.back - t.front, w = t.half;
    b.col = t.paint.house;
    b.bbox({0, t.fb + t.tier / 2, middle}, {2 * w, t.tier, length}, 0.12, glm::dmat3(1), false);
    // The top of this slab is exactly t.upper, the level from which everything on the upper deck
    // is measured. It overhangs the walls by 0.25 m.
    b.key = Role::deck, b.col = t.paint.deck,
    b.box({0, t.upper - 0.06, middle}, {2 * w + 0.5, 0.12, length + 0.5});
    b.key = Role::paint;
    double y = t.fb + 0.6 * t.tier;
    for (double side : {-1.0, 1.0}) {
        double x = (w + 0.02) * side, door = t.back - 1.4;
        windows_along(t.s.windows, y, w * side, t.front + 1.2, t.back - 2.2, {2.2, 0.62, 0.55});
        f.col = {0.68f, 0.73f, 0.74f}, f.box({x, t.fb + 1.1, door}, {0.08, 1.9, 0.8});
        f.key = Role::glass, f.col = GLASS;
        f.cyl({x, t.fb + 1.6, door}, {x + 0.06 * side, t.fb + 1.6, door}, 0.17, 0.17, 10),
            f.key = Role::paint;
        f.col = t.paint.waist(), f.box({x, t.upper - 0.25, middle}, {0.05, 0.16, length - 0.2});
    }
    // Keeps a metre clear of each corner, which needs a half width above 1.
    windows_across(t.s.windows, y, t.back, 1 - w, w - 1, 1, {2, 0.7, 0.55});
    f.col = t.paint.waist();
    for (double z : {t.front - 0.02, t.back + 0.02}) f.box({0, t.upper - 0.25, z}, {2 * w - 0.2, 0.16, 0.05});

    double x = w + 0.05, aft = t.back + 0.05;
    const dvec3 edge[]
        = {{-x, t.upper, t.front}, {-x, t.upper, aft}, {x, t.upper, aft}, {x, t.upper, t.front}};
    rail(t.s.lines, edge, RAIL, 1);
    for (double side : {-1.0, 1.0})
        ladder(t.s.lines, {0.35 * w * side, t.fb, t.back + 0.25}, t.tier + 0.1, {0, 0, -1}, YELLOW);
    wheelhouse(t);
}

void tug_funnels(TugPlan& t)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    // A single funnel is wider, as it holds two pipes; each of a pair holds one.
    double z = t.bridge_back + (t.big ? 0.07 : 0.06) * t.L, w = t.big ? 0.5 : 0.85, y = t.upper;
    int n = t.s.order.far ? 1 : 3;
    for (double x : t.big ? std::vector{-0.25 * t.B, 0.25 * t.B} : std::vector{0.0}) {
        auto ring = [&](double up, double aft, double hw, double hl) {
            // The corner radius shrinks with narrow rings: a half width of 0.44 gets 0.25, so the
            // corners still fit.
            return rrect(x, y + up, z + aft, hw, hl, 0.28 * std::min(1.0, hw / 0.5), 0, n);
        };
        b.col = t.paint.funnel, b.loft(std::array{ring(0, 0, w, 0.95), ring(2.4, 0.35, 0.88 * w, 0.8)});
        b.col = t.paint.top;
        // The first ring repeats the last one of the casing below, so the two colours join without
        // a step. Change both together.
        b.loft(std::array{ring(2.4, 0.35, 0.88 * w, 0.8), ring(2.9, 0.45, 0.86 * w, 0.78)}, false, true);
        for (double pipe : t.big ? std::vector{0.0} : std::vector{-0.36, 0.36}) {
            b.col = {0.2f, 0.2f, 0.21f};
            b.cyl({x + pipe, y + 2.7, z + 0.4}, {x + pipe, y + 3.5, z + 0.55}, 0.17, 0.15, 8);
            f.col = {0.02f, 0.02f, 0.02f};
            // A black disc 0.02 m above the rim makes the solid pipe look open.
            f.cyl({x + pipe, y + 3.48, z + 0.55}, {x + pipe, y + 3.52, z + 0.55}, 0.12, 0.12, 8);
        }
        f.col = {0.12f, 0.14f, 0.15f};
        for (double side : {-1.0, 1.0})
            for (int i = 0; i < 5; ++i)
                f.box({x + (0.96 * w - 0.01 * i) * side, y + 1.35 + 0.145 * i, z + 0.22}, {0.05, 0.07, 0.9});
    }
}

void tug_mast(TugPlan& t)
{
    Batch &b = t.s.structure, &f = t.s.fittings, &lines = t.s.lines;
    double z = t.mast, foot = t.roof, top = t.top;
    b.col = t.paint.house, t.s.pole({0, foot, z}, {0, top + 0.35, z}, 0.16, 0.09, 8);
    for (double side : {-1.0, 1.0}) {
        // The two struts start at the sides and meet at the mast 4.2 m above the roof.
        t.s.pole({1.1 * side, foot, z + 0.9}, {0, foot + 4.2, z}, 0.09, 0.07, 6, false);
        lines.col = ENAMEL;
        // Both whips start from the crosstree drawn below; the starboard one ends 0.6 m higher.
        lines.line({0.9 * side, top - 6.2, z}, {0.9 * side, top - (side > 0 ? 3.6 : 4.2), z}, 0.04);
        lines.col = MACH;
        lines.line({0.64 * t.bridge_half * side, foot, t.bridge_back - 0.2}, {0, foot + 6.3, z}, 0.04);
    }
    b.box({0, top - 6.2, z}, {2.4, 0.1, 0.12}), b.box({0, foot + 2, z - 0.4}, {1.4, 0.08, 1.2});
    // A tug with a tow shows two or three lights here, one above the other.
    f.col = ENAMEL;
    // Six shelves, 2 m apart from the top down. The first is 0.1 m under the masthead light that
    // tug() places at t.top - 0.25.
    for (int k = 0; k < 6; ++k) f.box({0, top - 0.35 - 2 * k, z - 0.2}, {0.3, 0.05, 0.36});
    scanner(t.s, t.gear, {0, foot + 2.05, z - 0.4}, t.big ? 2.4 : 1.9);

    double lamp = t.bridge_front + 1;  // searchlight
    f.cyl({0, foot, lamp}, {0, foot + 0.5, lamp}, 0.12, 0.1, 8);
    f.cyl({0, foot + 0.7, lamp + 0.3}, {0, foot + 0.7, lamp - 0.3}, 0.28, 0.32, 12);
    f.key = Role::glass, f.col = {0.75f, 0.8f, 0.85f};
    // The glass closes the forward end of the lamp. The key goes back to paint so that later parts
    // aren't drawn as glass.
    f.cyl({0, foot + 0.7, lamp - 0.3}, {0, foot + 0.7, lamp - 0.33}, 0.28, 0.28, 12), f.key = Role::paint;
}

void tug(Slipway& s, Fittings& gear)
{
    s.model.hull = HullForm::container(s.L, s.B, s.D, s.d);
    s.model.hull.x_tr = -s.L / 2;
    // Must use the same index as the plan below, or the model's topsides would differ from the
    // painted hull.
    s.model.topsides = LIVERIES[s.order.seed % std::size(LIVERIES)].hull;
    TugPlan t{s, gear, LIVERIES[s.order.seed % std::size(LIVERIES)], {s.L, s.B, s.d, s.fb}, s.L >= 30};
    tug_hull(t), tug_bulwarks(t), tug_fenders(t);
    tug_house(t), tug_funnels(t), tug_mast(t);
    tug_towing_gear(t), tug_outfit(t);

    // Placed from the wheelhouse, 0.42 m outside its wall, at 2 m above the floor.
    dvec3 side = sidelights(s, {t.bridge_half + 0.42, t.floor + 2, t.bridge_front + 1});
    dvec3 stern{0, t.upper + 0.9, t.back + 0.35}, masthead{0, t.top - 0.25, t.mast - 0.25};
    s.structure.col = t.paint.house;
    for (double u : {-1.0, 1.0})
        s.structure.box({(side.x - 0.15) * u, side.y - 0.32, side.z}, {0.6, 0.08, 0.9});
    s.fittings.col = ENAMEL, s.fittings.box(stern - dvec3(0, 0.1, 0.08), {0.2, 0.05, 0.3});
    // A staff that starts on the upper deck and rises 2.6 m above the stern light.
    s.lines.col = ENAMEL, s.lines.line(stern - dvec3(0, 0.9, 0.12), stern + dvec3(0, 2.6, -0.12), 0.06);
    // The tug has one masthead light, so the forward and after entries hold the same place.
    s.model.lights = {.L = s.L,
        .B = s.B,
        .deck_y = s.fb,
        .stem_z = -s.L / 2,
        .stern_z = s.L / 2,
        .mf = masthead,
        .am = masthead,
        .side = side,
        .stern = stern};
    s.model.house = {.front = t.front,
        .deck_y = t.fb,
        .tier_height = t.tier,
        .tiers = {{t.half, t.back}},
        .bridge_y = t.floor,
        .compass_y = t.roof};
}
