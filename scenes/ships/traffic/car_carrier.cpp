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

constexpr Color DARK{0.12f, 0.13f, 0.14f}, RAMP{0.35f, 0.37f, 0.38f};

// The garage: a dozen decks behind one wall.
struct Body {
    double front, back, half, top;  // z, z, m, y
    Color color;
};

void walls(Trader& t, const Body& g)
{
    Batch& b = t.s.structure;
    std::vector<Ring> rings;
    const double bow = (t.fcy + t.h.bw_h - t.fb) / (g.top - t.fb);
    for (double f : {0.0, bow, 0.55, 0.92, 1.0}) {
        double fore = g.front + (f > 0.5 ? 2.5 * f * f : 0), half = g.half - (f == 1 ? 0.6 : 0),
               round = std::clamp(t.B * (0.3 + 0.12 * f), 2.0, g.half - 0.5);
        rings.push_back(
            hull_outline(t, t.fb + (f == 0 ? -0.25 : f * (g.top - t.fb)), fore, g.back, half, round));
    }
    const std::span all(rings);  // the hull's colour runs on aft of the forecastle
    b.key = Role::shell, b.col = t.paint.hull, b.loft(all.first(2)), b.col = g.color, b.loft(all.subspan(1));
    b.key = Role::deck, b.col = t.deck, lid(b, rings.back());
    t.s.edge = g.top;
    b.key = Role::paint;
}

void sides(Trader& t, const Body& g)
{
    Batch &b = t.s.structure, &fit = t.s.fittings, &fine = t.s.fine;
    bool white = g.color == ENAMEL;
    double length = g.back - g.front - 2 * 0.42 * t.B - 2, middle = (g.front + g.back) / 2;
    for (double side : {-1.0, 1.0}) {
        double x = (g.half + 0.02) * side;
        b.col = white ? t.paint.hull : ENAMEL, b.box({x, t.fcy + 3, middle}, {0.08, 0.7, length});
        for (int i = 0; i < int(length / 9); ++i) {
            double z = middle - length / 2 + 9 * (i + 0.5);
            fit.col = DARK, fit.box({x, g.top - 4.5, z}, {0.1, 1.6, 4});
            fine.col = white ? ENAMEL.dark(0.8) : g.color.lit(0.2);
            for (double y : {-0.4, 0.0, 0.4}) fine.box({x, g.top - 4.5 + y, z}, {0.16, 0.07, 4});
        }
        fit.col = g.color.dark(0.86);  // the side ramp's door
        if (side > 0) fit.box({x, t.fcy + 6.4, middle + 12}, {0.14, 5.4, 7});
    }
}

// Swung up across the starboard quarter; cars drive over it.
void stern_ramp(Trader& t, const Body& g)
{
    Batch &b = t.s.structure, &fit = t.s.fittings;
    const dvec3 at{0.5 * g.half, t.fb + 8.2, g.back + 0.9};
    const dmat3 turned = yaw(-12);
    b.col = RAMP, b.box(at, {10, 15, 0.8}, turned);
    fit.col = RAMP.dark(0.75);
    for (double x : {-4.0, -2.0, 0.0, 2.0, 4.0})
        fit.box(at + turned * dvec3(x, 0, 0.5), {0.3, 14.6, 0.4}, turned);
    for (double y : {-6.0, -2.0, 2.0, 6.0}) fit.box(at + turned * dvec3(0, y, 0.5), {9.6, 0.3, 0.35}, turned);
    fit.col = DARK,
    fit.box({-0.45 * g.half, t.fb + 2.4, g.back + 0.03}, {8, 2.6, 0.1});  // where ropes go out
    for (double side : {-1.0, 1.0}) {
        b.col = RAMP, b.bar(at + dvec3(4.4 * side, 7, 0), {at.x + 4.4 * side, g.top + 1.6, g.back - 2}, 0.4);
        t.s.lines.col = DARK;
        t.s.lines.line(
            {at.x + 4.4 * side, g.top + 1.6, g.back - 2}, at + turned * dvec3(4.4 * side, -6, 0.8), 0.06);
    }
}

void weather_deck(Trader& t, const Body& g, double from)
{
    Batch &b = t.s.structure, &fit = t.s.fittings;
    for (double z = from; z < g.back - 12; z += 13)
        for (double side : {-1.0, 1.0}) {  // the garage's air
            if (std::abs(z - (g.back - 0.3 * t.L)) < 8) continue;
            double x = (g.half - 3.6) * side;
            b.col = ENAMEL, b.box({x, g.top + 1.1, z}, {2.6, 2.2, 3.4}, dmat3(1), false);
            fit.col = DARK, fit.box({x + 1.31 * side, g.top + 1.2, z}, {0.04, 1.4, 2.8});
        }
    double x = g.half - 0.9, round = 0.4 * t.B, fore = g.front + 3.4, aft = g.back - 0.4;
    const dvec3 edge[] = {{-x, g.top, fore + round}, {-x + 0.3 * round, g.top, fore + 0.3 * round},
        {-x + round, g.top, fore}, {x - round, g.top, fore}, {x - 0.3 * round, g.top, fore + 0.3 * round},
        {x, g.top, fore + round}, {x, g.top, aft - round}, {x - 0.3 * round, g.top, aft - 0.3 * round},
        {x - round, g.top, aft}, {-x + round, g.top, aft}, {-x + 0.3 * round, g.top, aft - 0.3 * round},
        {-x, g.top, aft - round}};
    rail(t.s.lines, edge, RAIL, 1, true);
}

}

void car_carrier(Slipway& s, Fittings& gear)
{
    HullForm h = form_of(s, Trader::fine);
    h.fc_h = 5.5, h.x_b = s.L / 2 - 0.12 * s.L, h.rake = 0.4;  // the bow reaches up into the garage
    Trader t = lay_keel(s, gear, h);
    Body g{t.bow + 0.075 * t.L, t.stern - 0.2, t.B / 2 - 0.15, 0.13 * t.L + 2, t.paint.hull};
    if (t.random.real() < 0.55) g.color = ENAMEL;
    walls(t, g), sides(t, g), stern_ramp(t, g);

    double z = g.front + 7, back = z + 0.17 * t.L, half = g.half - 4;
    double by = deck_house(s, {.front = z, .back = back, .half_width = half, .floor = g.top, .tiers = 1});
    enclosed_bridge(s, by, z - 0.8, 7.5, t.B / 2 + 0.6);
    weather_deck(t, g, back + 6);
    double funnel_z = g.back - 0.16 * t.L;
    engine_casing(s, {0.2 * t.B, funnel_z - 0.055 * t.L, funnel_z + 0.055 * t.L, g.top, g.top + 2.6},
        {{0, g.top + 2.6, funnel_z}, g.top + 9, 0.14 * t.B, 0.04 * t.L, t.paint.funnel, t.paint.band});
    davit_boats(s, {g.half - 1.7, g.top + 2, g.back - 0.3 * t.L}, 7.5);
    fore_gear(t), rudder_and_propeller(s);
    compass_deck(s, gear, {0, by + 3.1, z + 0.6});

    // Radar and forward light stand over the bridge, the after light far behind them.
    LightRef r = lights(t, g.top);
    double fore_z = z + 3.2, after_z = fore_z + std::min(0.5 * t.L, 100.0) + 4;
    r.side = sidelights(s, {t.B / 2 + 0.85, by + 1, fore_z + 0.6});
    auto [fore, after] = mast_heights(s, g.top, fore_z, after_z, r.side.y, {by + 9, g.top + 12});
    radar_mast(s, gear, {0, by + 3.1, fore_z}, fore);
    r.mf = {0, fore + 0.1, fore_z};
    r.am = foremast(s, gear, {0, g.top, after_z}, after + 0.1, 0.45);
    r.stern = {0, t.fb + 9, g.back + 0.25};
    s.fittings.col = DARK, s.fittings.box({0, t.fb + 8.85, g.back + 0.15}, {0.3, 0.08, 0.4});
    r.aft_anchor = dvec3(0, g.top + 1.6, g.back - 0.2);
    s.model.lights = r;
}
