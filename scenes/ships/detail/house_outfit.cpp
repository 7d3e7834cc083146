/*
 * Dresses a finished house with gutters, hose boxes, buoys, air intakes and funnel gear, and sets
 * two men on it. house_outfit reads the tiers and the funnel recorded in HouseFigures, goes up the
 * tiers from below and leaves at once if there are none. Shapes made here go into the layers
 * through draw, stock gear through put, and the funnel's rail and ladder straight into the
 * slipway's lines in the ship's coordinates.
 */
#include "engine/mesh/outlines.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/detail/machinery.h"
#include "scenes/ships/detail/outfit.h"
#include <algorithm>

using glm::dvec3, glm::dmat3;
using namespace GearPaint;
using namespace Palette;

namespace {

constexpr Color TRIM = hex(0x173b49), LABEL = hex(0xe5e7df), DRIP = hex(0x3c5358), EYEBROW = hex(0x75858a);

struct Level {
    double floor, height, front, back, half_width;
    int n;  // from below
};

// Gutter, downpipe, and what shades the panes.
void side_wall(GearLayers& l, const Level& t, double side)
{
    Batch& b = l.gear;
    const double wall = t.half_width * side, length = t.back - t.front, middle = (t.front + t.back) / 2;
    b.col = DRIP;
    b.box({wall + 0.05 * side, t.floor + 2.37, middle}, {0.1, 0.12, length - 0.52});
    l.fine.col = LABEL;
    l.fine.cyl({wall + 0.12 * side, t.floor + 0.03, t.front + 0.3},
        {wall + 0.12 * side, t.floor + t.height - 0.1, t.front + 0.3}, 0.07, 0.07, 6, false);
    // Leaves 1.6 m free at the front and 2.4 m at the back. A wall of 13 m has 9 m between, so
    // int(3.6) = 3 eyebrows, 3 m apart, the first 3.1 m from the front.
    const int n = std::max(1, int((length - 4) / 2.5));
    l.fine.col = EYEBROW;
    for (int j = 0; j < n; ++j)
        l.fine.box({wall + 0.11 * side, t.floor + 2.06, t.front + 1.6 + (j + 0.5) * (length - 4) / n},
            {0.22, 0.05, 1.04});
}

void hose_box(GearLayers& l, dvec3 wall, double side)
{
    l.gear.col = hex(0xbb291b), l.gear.box(wall + dvec3(0.15 * side, 0.95, 0), {0.3, 0.92, 0.8});
    l.fine.col = LABEL, l.fine.box(wall + dvec3(0.31 * side, 1.14, 0), {0.02, 0.16, 0.48});
    l.fine.col = DARK, l.fine.box(wall + dvec3(0.32 * side, 0.84, -0.28), {0.04, 0.18, 0.06});
}

// Air for the house, between two windows of its lowest front.
void air_intake(GearLayers& l)
{
    Batch& m = l.machinery;
    m.col = TRIM, m.box({0, 0.1, 0}, {2.4, 0.2, 0.72}, dmat3(1), false);
    m.col = hex(0x84989a), m.box({0, 1.3, 0}, {2.2, 2.2, 0.62});
    m.col = DARK, m.box({0, 1.35, -0.33}, {2, 1.85, 0.05});
    m.col = LABEL;
    // The coarse form has half the slats at twice the spacing, so the grille keeps about the same
    // height.
    for (int j = 0; j < (m.coarse ? 5 : 10); ++j)
        m.box({0, (m.coarse ? 0.62 : 0.5) + (m.coarse ? 0.37 : 0.185) * j, -0.39}, {1.96, 0.05, 0.15},
            turn_x(-0.48));
}

// Caps on the small exhausts, a rail and a way up to them.
void funnel_top(OwnFittings& g, const HouseFigures& f)
{
    Slipway& s = g.on();
    // The funnel leans aft by 0.04 of its height: at 10 m the top's middle lies 0.4 m behind the
    // foot's.
    const double y0 = f.funnel.foot.y, y1 = f.funnel.top, height = y1 - y0, hw = f.funnel_half_width,
                 hl = f.funnel_half_length, z0 = f.funnel.foot.z, lean = z0 + 0.04 * height;
    g.draw({dmat3(1), {0, y1, lean}}, [&](GearLayers& l) {
        Batch& m = l.machinery;
        const double k = std::min(1.0, hw / 3);
        std::vector<Ring> rim;
        for (auto [y, r] : {std::pair(1.45, 0.76), {1.75, 0.92}, {1.8, 0.92}})
            rim.push_back(circ({0, y * k, -0.25 * hl}, {0, 1, 0}, r * k, m.coarse ? 7 : 14));
        m.col = {0.06f, 0.06f, 0.065f}, m.loft(rim, false, true);
        for (auto [x, z] : {std::pair(-0.9, 0.3), {0.9, 0.3}, {0.0, 0.55}}) {
            const dvec3 p{x * k, 0, z * hl};
            m.cyl(p + dvec3(0, 0.95 * k, 0), p + dvec3(0, 1.3 * k, 0), 0.3 * k, 0.42 * k, 10, false);
            m.cyl(p + dvec3(0, 1.6 * k, 0), p + dvec3(0, 1.68 * k, 0), 0.5 * k, 0.5 * k, 10);
            l.fine.col = DARK;
            for (double a : {0.0, 2.1, 4.2}) {
                const dvec3 o{0.36 * std::cos(a), 0, 0.36 * std::sin(a)};
                l.fine.bar(p + (o + dvec3(0, 1.25, 0)) * k, p + (o + dvec3(0, 1.62, 0)) * k, 0.03);
            }
        }
    });
    g.draw({dmat3(1), {0.9, y1 - 1.2, lean - 0.86 * hl - 0.5}}, whistle);
    const Ring edge = rrect(0, y1 - 0.02, lean, 0.86 * hw, 0.86 * hl, 0.5 * hw, -0.1, 2);
    rail(s.lines, edge, RAIL, 1, true);
    // The ladder is upright while the funnel leans, so it is placed 0.3 m clear of the aftmost
    // point at the top, and its brackets reach 0.9 m forward to the wall.
    const double aft = z0 + hl + 0.04 * height + 0.3;
    ladder(s.lines, {0, y0, aft}, height, {0, 0, -1}, RAIL);
    s.lines.col = RAIL;
    for (int k = 0; k < 5; ++k) {
        const double y = y0 + 1 + k * (height - 2) / 4;
        for (double x : {-0.22, 0.22}) s.lines.line({x, y, aft}, {x, y, aft - 0.9}, 0.04);
    }
    for (int k = 0; k < 4; ++k) g.put(SmallGear::hoop, {dmat3(1), {0, y0 + 3 + 1.8 * k, aft}}, ENAMEL);
    // The walls taper, so hw is reduced a little to lay the grilles on the plate. The height must
    // not be zero here.
    for (double side : {-1.0, 1.0})  // the engine room's air
        for (double z : {-1.4, 1.4})
            g.draw({facing({side, 0, 0}), {(hw * (1 - 0.21 / height) + 0.03) * side, y0 + 1.8, z0 + z}},
                [](GearLayers& l) { louvre(l, 2, 1.3); });
}

}

void house_outfit(OwnFittings& g)
{
    Slipway& s = g.on();
    const HouseFigures& f = s.model.house;
    if (f.tiers.empty()) return;
    const int n = int(f.tiers.size());
    const bool boxes = s.order.type == ShipType::container;
    for (int k = boxes ? 1 : 0; k < n; ++k) {
        const Level t{f.deck_y + f.tier_height * k, f.tier_height, f.front, f.tiers[size_t(k)].back,
            f.tiers[size_t(k)].half_width, k};
        for (double side : {-1.0, 1.0}) {
            g.draw({}, [&](GearLayers& l) {
                side_wall(l, t, side);
                if (k % 2 == 0) hose_box(l, {t.half_width * side, t.floor, t.front + 0.95}, side);
            });
            // The second tier from below and the second from the top get a buoy; with 3 tiers they
            // are the same one, which still gets a single buoy a side.
            if (k != 1 && k != n - 2) continue;
            const dvec3 buoy{(t.half_width + 0.86) * side, t.floor + 1.13, t.front + 3.13};
            g.put(SmallGear::lifebuoy, {facing({-side, 0, 0}), buoy});
            g.draw({dmat3(1), buoy + dvec3(0.13 * side, -1.13, 0)}, [](GearLayers& l) {
                l.fine.col = EYEBROW, l.fine.bar({}, {0, 1.2, 0}, 0.045);
            });
        }
    }
    if (!boxes) {
        // Puts the intakes midway between two windows. With hw = 8.5 there are 5, 3.4 m apart and
        // one of them amidships, so the gap is at (1 - 0.5) * 3.4 = 1.7 m; with hw = 7 there are
        // 4, 3.5 m apart, and the gap is at 3.5.
        const double hw = f.tiers[0].half_width - 1.5, step = 2 * hw / std::max(1, int(2 * hw / 3.2));
        const bool odd = int(2 * hw / 3.2) % 2;
        const double at = (std::floor((hw - 2) / step) - (odd ? 0.5 : 0)) * step;
        for (double side : {-1.0, 1.0}) g.draw({dmat3(1), {at * side, f.deck_y, f.front - 0.36}}, air_intake);
    }
    if (f.funnel_half_width > 0) funnel_top(g, f);

    const double hw = f.tiers.back().half_width;
    const double deck = f.deck_y + f.tier_height * (n - 1);
    // deck is the top tier's floor, so the man with the radio stands outside its wall to port, and
    // the other one tier lower to starboard.
    g.man({turn_y(1.32), {-hw - 0.52, deck, f.front + 4.3}}, true);
    g.man({turn_y(-0.3), {hw + 0.54, deck - f.tier_height, f.front + 5.6}}, false);
}
