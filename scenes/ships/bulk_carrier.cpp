#include "engine/mesh/outlines.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/house.h"
#include "scenes/ships/ships.h"

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

void holds(Slipway& s, Fittings& gear, double from, double to)
{
    double pitch = (to - from) / 7, hw = 0.25 * s.B, length = 0.74 * pitch, coaming = 1.8, panel = hw + 0.28;
    for (int i = 0; i < 7; ++i) {
        double z = from + pitch * (i + 0.5), top = s.fb + coaming + 0.95;
        Batch& b = s.structure;
        b.key = Role::paint, b.col = DECK_FIT;
        b.bbox({0, s.fb + coaming / 2, z}, {2 * hw, coaming, length}, 0.07, dmat3(1), false);
        b.key = Role::hatch;
        for (double side : {-1.0, 1.0}) {
            b.col = HATCH.lit(0.014 * ((7 * i + int(side) + 1) % 4));
            double x = side * (panel / 2 + 0.03);
            b.bbox({x, s.fb + coaming + 0.45, z}, {panel, 0.9, length + 0.5}, 0.14);
            b.bbox({x, top - 0.03, z}, {panel - 0.5, 0.06, length}, 0.02);
        }
        gear.hatch({i + 1, hw, length, z, s.fb, coaming, top, panel});
    }
    s.structure.key = Role::paint;
}

}

void bulk_carrier(Slipway& s, Fittings& gear)
{
    bool bulk = s.order.type == ShipType::bulk;
    s.lay(HullForm::bulker(s.L, s.B, s.D, s.d),
        bulk ? Slipway::Paint{NAVY, DECK_RED} : Slipway::Paint{{0.3f, 0.07f, 0.07f}, {0.22f, 0.34f, 0.26f}});
    double front = s.L / 2 - 36, th = 2.8, bow = -s.L / 2;
    if (bulk) holds(s, gear, bow + 26, front - 8);

    HouseFigures& house = s.model.house;
    house = {.front = front, .deck_y = s.fb, .tier_height = th, .bridge_y = s.fb + 5 * th};
    house.tiers = {{0.43 * s.B, front + 27.5}, {0.4 * s.B, front + 23.5}, {0.372 * s.B, front + 17.5},
        {0.366 * s.B, front + 16.5}, {0.366 * s.B, front + 16.5}};
    for (size_t k = 0; k < house.tiers.size(); ++k) {
        auto [hw, back] = house.tiers[k];
        double y = s.fb + th * double(k), over = k ? 1.1 : 0;
        tier(s.structure, {hw, front, back, y, y + th, over, over});
        windows_across(s.windows, y + 1.65, front, -hw + 0.8, hw - 0.8);
        windows_across(s.windows, y + 1.65, back, -hw + 1, hw - 1, 1, {3.4, 0.7, 0.6});
        for (double side : {-1.0, 1.0})
            windows_along(s.windows, y + 1.65, hw * side, front + 1.6, back - 2.4);
    }
    funnel(
        s.structure, {{0, s.fb + 3 * th, front + 21}, house.bridge_y + 8.6, 3.6, 5, NAVY, GOLD, Role::gold});
    radar_mast(s, gear, {0, house.bridge_y + 3.27, front + 6}, s.fb + 30);

    double fcy = s.fb + s.model.hull.fc_h, mast = bow + 14, head = s.fb + 21;
    s.structure.col = ENAMEL;
    s.structure.cyl({0, fcy, mast + 0.45}, {0, head + 0.9, mast + 0.45}, 0.5, 0.2, 10);
    for (double side : {-1.0, 1.0}) {
        gear.windlass({5.2 * side, fcy, bow + 9.5}, side);
        gear.anchor(s.L / 2 - 4.2, s.D + 0.2, side);
    }
}
