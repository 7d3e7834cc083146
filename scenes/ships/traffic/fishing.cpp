#include "base/sim_math.h"
#include "engine/mesh/outlines.h"
#include "scenes/ships/boats.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/house.h"
#include "scenes/ships/ships.h"
#include "scenes/ships/traffic/small_craft.h"

using glm::dvec3;
using namespace Palette;

namespace {

// A tier with windows on the deck, and a glazed wheelhouse on it.
struct House {
    double front, back, half, height;  // of the tier
    double from, to, room, high;       // wheelhouse: z, z, half-width, height
    double pane;                       // height of its glass
};

struct Floors {
    double tier, roof;  // y
};

Floors house(Trader& t, const House& h)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    Inst& panes = t.s.windows;
    double y1 = t.fb + h.height, y2 = y1 + h.high, middle = (h.from + h.to) / 2, glass = y1 + 0.6 * h.high;
    tier(b, {h.half, h.front, h.back, t.fb, y1, 0.25, 0.3, t.paint.house});
    tier(b, {h.room, h.from, h.to, y1, y2, 0.25, 0.3, t.paint.house});
    windows_across(panes, t.fb + 0.62 * h.height, h.front, 0.8 - h.half, h.half - 0.8, -1, {1.6, 0.5, 0.5});
    windows_across(panes, t.fb + 0.62 * h.height, h.back, 0.8 - h.half, h.half - 0.8, 1, {1.8, 0.5, 0.5});
    for (double side : {-1.0, 1.0}) {
        windows_along(
            panes, t.fb + 0.62 * h.height, h.half * side, h.front + 0.6, h.back - 1.6, {1.8, 0.5, 0.45});
        panes.box(
            {(h.room + 0.02) * side, glass, middle}, {0.06, h.pane - 0.1, h.to - h.from - 1}, Inst::GLASS);
        f.col = {0.55f, 0.4f, 0.22f};  // doors
        f.box({(h.half + 0.02) * side, t.fb + 1.05, h.back - 0.8}, {0.07, 1.85, 0.75});
        f.col = t.paint.house;
        for (double z = h.from + 1.5; z < h.to - 0.8; z += 1.1)
            f.box({(h.room + 0.04) * side, glass, z}, {0.08, h.pane, 0.08});
        rail(t.s.lines,
            {{(h.half + 0.1) * side, y1, h.from}, {(h.half + 0.1) * side, y1, h.back + 0.15},
                {0, y1, h.back + 0.15}},
            RAIL, 0.95);
    }
    double across = h.room - 0.25;
    panes.box({0, glass, h.from - 0.02}, {2 * across, h.pane, 0.06}, Inst::GLASS);
    panes.box({0, glass, h.to + 0.02}, {1.3 * across, h.pane - 0.1, 0.06}, Inst::GLASS);
    f.col = t.paint.house;
    for (int i = 0; i <= 5; ++i) f.box({across * (0.4 * i - 1), glass, h.from - 0.05}, {0.09, h.pane, 0.07});
    ladder(t.s.lines, {0.5 * h.half, t.fb, h.back + 0.12}, h.height, {0, 0, -1}, RAIL);

    // On the roof: radar, liferaft, aerials.
    double radar = h.from + 0.25 * (h.to - h.from);
    f.col = ENAMEL, f.cyl({-0.45 * h.room, y2, radar}, {-0.45 * h.room, y2 + 0.9, radar}, 0.09, 0.09, 8);
    scanner(t.s, t.gear, {-0.45 * h.room, y2 + 0.9, radar}, 1.6);
    satellite_dome(f, {0.6 * h.room, y2, radar}, 0.3);
    f.col = ENAMEL,
    f.bcyl({0.5 * h.room, y1 + 0.5, h.to + 0.7}, {0.5 * h.room, y1 + 0.5, h.to + 1.8}, 0.3, 0.3, 10, 0.06);
    f.box({0.5 * h.room, y1 + 0.12, h.to + 1.25}, {0.5, 0.24, 0.9});
    side_lifebuoy(f, {h.room + 0.12, y1 + 0.45, h.to - 0.6});
    t.s.lines.col = ENAMEL;
    t.s.lines.line({0.8 * h.room, y2, h.to - 0.3}, {0.8 * h.room, y2 + 3.5, h.to}, 0.03);
    t.s.lines.line({-0.8 * h.room, y2, h.to - 0.3}, {-0.8 * h.room, y2 + 3, h.to}, 0.03);
    t.s.model.house = {.front = h.front,
        .deck_y = t.fb,
        .tier_height = h.height,
        .tiers = {{h.half, h.back}},
        .bridge_y = y1,
        .compass_y = y2};
    return {y1, y2};
}

// The gallows over the ramp on which the trawl comes in, its otter boards, and the winches that haul them.
void trawl_gear(Trader& t, double house_back, double engine_roof)
{
    Batch &b = t.s.structure, &f = t.s.fittings, &lines = t.s.lines;
    double z = t.stern - 2, fb = t.fb, high = fb + 0.24 * t.L, leg = 0.38 * t.B;
    Batch boards;  // with the wires they hang from: gone while she trawls
    boards.uvs = b.uvs, boards.auto_bevel = b.auto_bevel;
    const Color steel = t.s.order.seed % 2 ? Color{0.8f, 0.8f, 0.78f} : Color{0.85f, 0.55f, 0.12f},
                wire{0.2f, 0.2f, 0.2f};
    b.col = steel;
    for (double side : {-1.0, 1.0}) {
        const dvec3 head{leg * side, high, z};
        b.col = steel, t.s.pole({leg * side, fb, z}, {leg * side, high, z}, 0.28, 0.28, 8, false);
        t.s.pole({leg * side, high - 1, z}, {leg * side, fb + 0.3, z - 3.2}, 0.2, 0.2, 5, false);
        boards.col = {0.25f, 0.27f, 0.3f};
        boards.bbox({0.47 * t.B * side, fb + 1.4, z - 1.2}, {0.16, 1.8, 2.6}, 0.05, yaw(10 * side));
        f.col = MACH, f.cyl(head + dvec3(-0.15, -0.6, 0.45), head + dvec3(0.15, -0.6, 0.45), 0.32, 0.32, 12);
        f.box(head + dvec3(0, -0.35, 0.4), {0.12, 0.5, 0.2});
        dvec3 drum{0.32 * t.B * side, fb + 0.9, house_back + 1.6};
        f.col = MACH, f.cyl(drum - dvec3(0.7, 0, 0), drum + dvec3(0.7, 0, 0), 0.55, 0.55, 12);
        for (double x : {-0.7, 0.7})
            f.cyl(drum + dvec3(x - 0.05, 0, 0), drum + dvec3(x + 0.05, 0, 0), 0.8, 0.8, 14);
        f.box(drum - dvec3(0, 0.7, 0), {1.7, 0.4, 1.2});
        lines.col = wire, lines.line(drum + dvec3(0, 0.5, 0), head + dvec3(0, -0.3, 0.4), 0.04);
        t.s.model.trawl = head + dvec3(0, -0.9, 0.5);
        boards.col = wire;
        boards.cyl(*t.s.model.trawl, {0.47 * t.B * side, fb + 2.3, z - 1}, 0.02, 0.02, 3, false);
    }
    if (!t.s.order.far) t.s.add(PartId::boards, boards, {}, RANGE_FITTINGS);
    b.col = steel, t.s.pole({-0.425 * t.B, high, z}, {0.425 * t.B, high, z}, 0.3, 0.3, 8);
    t.s.pole({-leg, high - 0.28 * (high - fb), z}, {leg, high - 0.28 * (high - fb), z}, 0.17, 0.17, 6, false);
    ladder(lines, {leg, fb, z + 0.35}, high - fb, {0, 0, -1}, RAIL);

    f.col = {0.3f, 0.3f, 0.31f};  // ramp
    f.box({0, fb + 0.02, t.stern - 3}, {0.32 * t.B, 0.06, 5.4});
    for (double side : {-1.0, 1.0}) f.box({0.17 * t.B * side, fb + 0.35, t.stern - 3}, {0.1, 0.7, 5.6});
    double drum = t.stern - 8, r = 0.03 * t.L + 0.15;
    b.key = Role::canvas, b.col = {0.12f, 0.22f, 0.14f};
    b.cyl({-0.23 * t.B, fb + 1.5, drum}, {0.23 * t.B, fb + 1.5, drum}, r, r, 14), b.key = Role::paint;
    for (double side : {-1.0, 1.0}) {
        double x = 0.245 * t.B * side;
        f.col = steel, f.cyl({x - 0.06, fb + 1.5, drum}, {x + 0.06, fb + 1.5, drum}, r + 0.25, r + 0.25, 16);
        f.box({x + 0.2 * side, fb + 0.8, drum}, {0.2, 1.6, 0.9});
    }
    // The codend's tail lies over the ramp; fish boxes stand by.
    f.key = Role::canvas, f.col = {0.1f, 0.32f, 0.3f};
    f.ball({0, fb - 0.1, drum + 3.2}, 0.75, 10, 5, 0);
    f.key = Role::paint, f.col = {0.15f, 0.32f, 0.6f};
    for (int i = 0; i < 6; ++i)
        f.box({0.3 * t.B, fb + 0.2 + 0.36 * (i % 3), house_back + 3.4 + 0.85 * (i / 3)}, {0.5, 0.33, 0.78});
    b.col = {0.1f, 0.1f, 0.11f};  // exhaust
    b.box({0.2 * t.B, engine_roof + 1.7, house_back - 1.2}, {0.6, 3.4, 0.7});
}

// The boom with the power block that hauls the seine over the side.
void seine_boom(Trader& t, double mast_z, double top)
{
    Batch &b = t.s.structure, &f = t.s.fittings, &lines = t.s.lines;
    const dvec3 heel{0, t.fb + 2.5, mast_z + 0.3}, tip{0, top - 0.5, t.stern - 0.25 * t.L};
    b.col = ENAMEL, b.cyl(heel, tip, 0.18, 0.12, 8);
    const dvec3 block = tip - dvec3(0, 0.95, 0);
    b.col = {0.15f, 0.15f, 0.16f}, b.torus(block, {1, 0, 0}, 0.5, 0.17, 14, 6);
    f.col = hex(0xc8a020), f.box(block + dvec3(0, 0.55, 0), {0.5, 0.3, 0.3});
    for (double side : {-1.0, 1.0}) f.box(block + dvec3(0.26 * side, 0.1, 0), {0.06, 1.1, 0.24});
    lines.col = {0.15f, 0.15f, 0.16f};
    lines.line({0, top - 0.3, mast_z}, tip, 0.04);
    for (double side : {-1.0, 1.0}) {
        lines.line({0, top - 0.6, mast_z}, {0.46 * t.B * side, t.fb, mast_z + 0.8}, 0.03);
        lines.line(tip, {0.44 * t.B * side, t.fb, t.stern - 1.4}, 0.03);
    }
}

// Net lying in folds: a low heap with a ragged edge.
void heap(Batch& b, dvec3 at, double r, double high)
{
    constexpr double PROFILE[][2] = {{1, 0}, {0.97, 0.22}, {0.84, 0.55}, {0.62, 0.84}, {0.3, 1}};  // out, up
    const int n = b.coarse ? 8 : 26;
    std::vector<Ring> rings;
    for (auto [out, up] : PROFILE) {
        Ring ring;
        for (int i = 0; i < n; ++i) {
            const double a = 2 * SimMath::PI * i / n,
                         fold = std::sin(5 * a + 4 * up) + 0.7 * std::sin(11 * a - 7 * up);
            const double wide = r * out * (1 + 0.06 * fold);
            ring.push_back(at
                + dvec3(0.9 * wide * std::cos(a), high * up * (1 + 0.1 * fold), 1.25 * wide * std::sin(a)));
        }
        rings.push_back(std::move(ring));
    }
    b.loft(rings, false, true);
}

// The seine piled on the after deck, its floats heaped along one side, and the skiff that tows its end.
void seine(Trader& t)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    double z = t.stern - 0.24 * t.L, r = 0.3 * t.B, fb = t.fb;
    b.key = Role::canvas, b.col = {0.1f, 0.16f, 0.12f}, heap(b, {0.12 * t.B, fb, z}, r, 0.5 * r);
    b.col = {0.13f, 0.2f, 0.16f}, heap(b, {0.2 * t.B, fb + 0.3 * r, z - 0.35 * r}, 0.55 * r, 0.4 * r);
    f.key = Role::canvas;
    for (int i = 0; i < 90; ++i) {  // on their line, coil upon coil
        const double a = 0.83 * i, out = 0.55 * r * (1 - i / 130.0);
        f.col = i % 5 ? hex(0xc98a1e) : hex(0x8f3b22);
        f.ball({-0.24 * t.B + 0.62 * out * std::cos(a), fb + 0.14 + 0.006 * i, z + 1.7 * out * std::sin(a)},
            0.12, 6, 4);
    }
    f.key = Role::paint;
    b.key = Role::paint, b.col = {0.75f, 0.2f, 0.12f},
    b.xf = {turn_x(0.09), {0, fb + 0.95, t.stern - 0.085 * t.L}};
    boat_hull(b, 0.18 * t.L, 0.42 * t.B, 1.5, false);
    f.xf = b.xf, f.col = hex(0x30343a), f.box({0, 0.5, 0.2}, {0.8, 0.7, 0.9}), f.col = ENAMEL;
    f.cyl({0, 0.3, -0.8}, {0, 1.5, -0.8}, 0.06, 0.06, 6), b.xf = f.xf = {};
    double winch = t.s.model.house.tiers[0].back + 2.6;
    for (double side : {-1.0, 1.0}) {
        f.col = MACH, f.cyl({0.7 * side, fb + 0.8, winch}, {1.4 * side, fb + 0.8, winch}, 0.45, 0.45, 12);
        f.cyl({1.4 * side, fb + 0.8, winch}, {1.5 * side, fb + 0.8, winch}, 0.65, 0.65, 12);
    }
    f.box({0, fb + 0.4, winch}, {1.4, 0.8, 0.9});
}

dvec3 sternlight_at(Trader& t, dvec3 p)
{
    t.s.fittings.col = ENAMEL, t.s.fittings.box(p - dvec3(0, 0.02, 0.14), {0.2, 0.14, 0.2});
    return p;
}

}

void trawler(Slipway& s, Fittings& gear)
{
    Trader t = lay_keel(s, gear, Trader::fine, {0.3f, 0.3f, 0.31f});
    House h{.front = t.bow + 0.22 * t.L, .back = t.bow + 0.48 * t.L, .half = 0.36 * t.B, .height = 2.4};
    h.from = h.front + 0.5, h.to = h.front + 0.17 * t.L, h.room = 0.3 * t.B, h.high = 2.3, h.pane = 0.9;
    auto [tier, roof] = house(t, h);
    trawl_gear(t, h.back, tier);
    fore_gear(t, 0.3), deck_rails(t, t.stern - 0.3);
    for (double side : {-1.0, 1.0}) {  // the ramp stays open
        double edge = t.h.half(0.3 - t.stern, s.D) - 0.25, z = t.stern - 0.3;
        rail(s.lines, {{edge * side, t.fb, z}, {0.19 * t.B * side, t.fb, z}}, RAIL, 0.8);
    }

    dvec3 side = sidelights(s, {h.room + 0.3, tier + 1.6, h.from + 0.6});
    double mast_z = h.from + 0.55 * (h.to - h.from), top = fishing_mast(t, side.y);
    dvec3 mast = light_pole(s, {0, roof, mast_z}, top, 0.18);
    s.structure.col = ENAMEL,
    s.structure.bar({-0.3 * t.B, top - 3, mast_z}, {0.3 * t.B, top - 3, mast_z}, 0.12);
    dvec3 stern = sternlight_at(t, {0, t.fb + 0.173 * t.L + 0.3, t.stern - 1.7});
    s.model.lights = one_mast(t, mast, side, stern);
}

void seiner(Slipway& s, Fittings& gear)
{
    Trader t = lay_keel(s, gear, Trader::fine, {0.36f, 0.3f, 0.22f}, int((s.order.seed + 1) % 5));
    House h{.front = t.bow + 0.16 * t.L, .back = t.bow + 0.4 * t.L, .half = 0.36 * t.B, .height = 2.2};
    h.from = h.front + 0.4, h.to = h.front + 0.14 * t.L, h.room = 0.3 * t.B, h.high = 2.1, h.pane = 0.8;
    double tier = house(t, h).tier, mast_z = h.back + 0.8;
    fore_gear(t, 0.25), deck_rails(t);

    dvec3 side = sidelights(s, {h.room + 0.3, tier + 1.4, h.front + 0.8});
    double top = fishing_mast(t, side.y);
    dvec3 mast = light_pole(s, {0, t.fb, mast_z}, top, 0.22);
    seine_boom(t, mast_z, top), seine(t);
    dvec3 stern{0, t.fb + 1.6, t.stern - 0.1};
    s.fittings.col = ENAMEL,
    s.fittings.cyl({0, t.fb, stern.z - 0.15}, stern - dvec3(0, -0.1, 0.15), 0.05, 0.05, 6);
    s.model.lights = one_mast(t, mast, side, sternlight_at(t, stern));
}
