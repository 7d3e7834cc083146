#include "scenes/ships/boats.h"
#include "scenes/ships/bulk/parts.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/house.h"

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

// On rails that lead over the stern: the crew sits in her and drops.
void free_fall_boat(Bulker& k)
{
    Batch &b = k.s.structure, &lines = k.s.lines;
    double z = k.stern, fb = k.fb, th = k.s.model.house.tier_height;
    Pose ramp{turn_x(30 * 0.0174532925199433), {0, fb + 7.6, z - 7.2}};  // falls toward the stern
    b.col = ENAMEL;
    for (double side : {-1.0, 1.0}) {
        dvec3 high = ramp * dvec3(1.2 * side, -1.5, -6.25), low = ramp * dvec3(1.2 * side, -1.5, 6.25);
        b.bar(high, low, 0.3);
        for (double t : {0.05, 0.35, 0.65, 0.95}) {
            dvec3 p = mix(high, low, t);
            if (p.y > fb + 0.6) b.bar({p.x, fb, p.z}, p, 0.2);
        }
        dvec3 head{2 * side, fb + 12.6, z - 6.4};
        b.bar({2.6 * side, fb, z - 2.6}, head, 0.28);
        b.bar({2.6 * side, fb, z - 10.2}, head, 0.24);
    }
    b.bar({-2.1, fb + 12.6, z - 6.4}, {2.1, fb + 12.6, z - 6.4}, 0.34);
    lines.col = {0.2f, 0.2f, 0.2f};
    lines.line({0, fb + 12.5, z - 6.4}, ramp * dvec3(0, 2, 0), 0.05);

    dvec3 platform{-2.6, fb + 9.6, z - 10.6}, foot{-2.6, fb + 2 * th, z - 15};
    b.box(platform, {1.4, 0.1, 3});
    b.bar({-3.2, fb, z - 9.3}, platform + dvec3(-0.6, 0, 1.3), 0.16);
    rail(lines,
        {platform + dvec3(0.6, 0.05, 1.45), platform + dvec3(-0.65, 0.05, 1.45),
            platform + dvec3(-0.65, 0.05, -1.45)},
        RAIL);
    stair(lines, foot, platform + dvec3(0, 0.05, -1.5), 0.8, RAIL);

    Pose boat{ramp.basis * turn_y(SimMath::PI), ramp.position};
    if (k.s.order.own) return enclosed_boat(k.s, boat, 0);
    Pose before = b.xf;
    b.xf = boat;
    b.col = ORANGE, boat_hull(b, 9, 3, 3.3);
    b.xf = k.s.fittings.xf = boat;
    Batch& fit = k.s.fittings;
    fit.col = {0.05f, 0.06f, 0.07f};
    fit.box({0, 2.15, 2.34}, {1.3, 0.36, 1.48});
    for (double side : {-1.0, 1.0}) {
        for (double at : {-1.8, -0.4, 1.0})
            fit.box({1.18 * side, 1, at}, {0.1, 0.3, 0.8}, turn_z(0.5 * side));
        fit.col = ENAMEL, fit.box({1.5 * side, 0, 0}, {0.08, 0.16, 6});
        fit.col = {0.05f, 0.06f, 0.07f}, fit.box({0.8 * side, -1.35, 0}, {0.16, 0.3, 6});
    }
    b.xf = k.s.fittings.xf = before;
}

void rescue_boat(Bulker& k, double deck, double z)
{
    Batch &b = k.s.structure, &fit = k.s.fittings, &lines = k.s.lines;
    double x = 13.6 * k.wide;
    b.xf.position = fit.xf.position = {x, deck + 1.25, z};
    b.col = ORANGE, boat_hull(b, 5.4, 2, 1.6, false);
    fit.col = {0.3f, 0.31f, 0.33f};
    std::vector<dvec3> collar;
    for (double side : {-1.0, 1.0})
        for (double at : {2.5, 1.5, -0.8, -2.0, -2.65})
            collar.push_back({(at < -2.3        ? 0.1
                                      : at < -1 ? 0.75
                                                : 0.98)
                    * side,
                0.3 + (at < -1 ? 0.14 : 0), at});
    for (size_t i = 0; i + 1 < collar.size(); ++i)
        if (i != 4) fit.cyl(collar[i], collar[i + 1], 0.2, 0.2, 6);
    fit.col = {0.1f, 0.11f, 0.12f}, fit.box({0, 0.5, 0.6}, {0.7, 0.9, 0.6});
    b.xf = fit.xf = {};
    fit.col = ENAMEL;
    for (double at : {-1.4, 1.4}) fit.box({x, deck + 0.25, z + at}, {1.5, 0.5, 0.2}, dmat3(1), false);
    dvec3 foot{12.2 * k.wide, deck, z + 3.2}, head{12.2 * k.wide, deck + 4.4, z + 3.2},
        over{x, deck + 4.9, z};
    b.col = ENAMEL, b.cyl(foot, head, 0.24, 0.2, 8), b.bar(head, over, 0.22);
    lines.col = {0.1f, 0.1f, 0.1f}, lines.line(over, {x, deck + 1.7, z}, 0.04);
}

void deck_crane(Bulker& k, double deck)
{
    Batch& b = k.s.structure;
    dvec3 foot{-12.6 * k.wide, deck, k.front + 21.5};
    b.col = ENAMEL;
    b.cyl(foot, foot + dvec3(0, 5, 0), 0.45, 0.38, 10, false),
        b.box(foot + dvec3(0, 5.4, 0), {1.1, 0.9, 1.3});
    b.bar(foot + dvec3(0, 5.6, -0.5), {-15.5 * k.wide, deck + 7.2, k.front + 14}, 0.3);
}

void rafts(Bulker& k, double deck, double side)
{
    Batch& fit = k.s.fittings;
    for (double z : {k.front + 18.6, k.front + 20.3}) {
        dvec3 at{16 * k.wide * side, deck + 0.75, z}, half{0, 0, 0.65};
        fit.col = ENAMEL, fit.bcyl(at - half, at + half, 0.36, 0.36, 12, 0.08);
        fit.col = {0.1f, 0.1f, 0.11f};
        for (double band : {-0.3, 0.3})
            fit.cyl(at + dvec3(0, 0, band - 0.03), at + dvec3(0, 0, band + 0.03), 0.37, 0.37, 12);
        fit.col = MACH;
        for (double c : {-0.4, 0.4}) fit.box(at + dvec3(0, -0.55, c), {0.8, 0.4, 0.1}, dmat3(1), false);
    }
}

}

void boats(Bulker& k)
{
    const HouseFigures& f = k.s.model.house;
    double deck = k.fb + 2 * f.tier_height;
    free_fall_boat(k), rescue_boat(k, deck, k.front + 20.6), deck_crane(k, deck);
    for (double side : {-1.0, 1.0}) rafts(k, deck, side);
}

void after_deck(Bulker& k)
{
    double z = k.stern, fb = k.fb, w = k.wide;
    const HullForm& h = k.h;
    for (double side : {-1.0, 1.0}) {
        k.gear.mooring_winch({9 * w * side, fb, z - 6.5}, 90 + 20 * side);
        k.gear.bitt({13 * w * side, fb, z - 4.5}, 15 * side);
        k.gear.bitt({6 * w * side, fb, z - 2.2}, 90);
        k.gear.chock({9 * w * side, fb + 0.4, z - 0.25}, {0, 0, 1});
        k.gear.chock({(h.half(h.x_tr + 5, k.s.D) - 0.1) * side, fb + 0.4, z - 5}, {side, 0, 0});
    }
    k.s.cut_scuppers(-k.s.L / 2 + 16, k.s.L / 2 - 24, 13);
    k.gear.after_deck({fb, z, fb + 2 * k.s.model.house.tier_height, k.front + 20.6, w});
}
