#include "engine/mesh/outlines.h"
#include "scenes/ships/bulk/parts.h"
#include "scenes/ships/deck_gear.h"
#include <algorithm>

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

void anchor_gear(Bulker& k, double side)
{
    double y = k.fcy, z = k.bow;
    auto at = [&](double x, double up, double aft) { return dvec3(x * side, y + up, z + aft); };
    dvec3 gypsy = at(6.1, 1.9, 9.3), stopper = at(6, 0.55, 5.6), hawse = at(5.6, 0.1, 3.4);
    k.gear.windlass(at(5.2, 0, 9.5), side);
    const dvec3 way[] = {gypsy, stopper, hawse};
    k.gear.chain(way);
    k.gear.chain_stopper(stopper, hawse - gypsy);
    k.gear.hawse_deck(hawse);
    k.gear.spurling(at(6.1, 0.55, 10.3), gypsy);
    k.gear.anchor(k.s.L / 2 - 4.2, k.s.D + 0.2, side);
}

void mooring(Bulker& k, double side)
{
    const HullForm& h = k.h;
    double deck = k.s.D + h.fc_h;
    for (auto [back, most] : {std::pair(3.0, 8.5), std::pair(9.0, 12.0), std::pair(14.0, 15.0)}) {
        double xl = k.s.L / 2 - back, half = h.half(xl, deck), at = xl + 1.5;
        k.gear.bitt(
            {std::min(half - 2.2, most) * side, k.fcy, -xl + 0.8}, half > 12 * k.wide ? 0 : 35 * side);
        dvec3 n = h.nrm(at, deck + 0.55, side), p = h.pt(at, deck + 0.55, side);
        n.y = 0;
        k.gear.chock(p - normalize(n) * 0.08, n);
    }
    for (double aft : {6.6, 7.4}) k.gear.roller({9.5 * k.wide * side, k.fcy, k.bow + aft});

    Batch& fit = k.s.fittings;
    fit.col = RAIL;  // brackets that hold the bulwark up
    for (double xl = h.x_b + 1.2; xl < h.stem(deck) && h.half(xl, k.s.D + 2.9) > 1.5; xl += 1.8) {
        dvec3 n = h.nrm(xl, deck + 0.4, side), p = h.pt(xl, deck, side);
        n = normalize(dvec3(n.x, 0, n.z));
        fit.box(p + dvec3(0, 0.5, 0) - n * 0.4, {0.42, 1, 0.04},
            dmat3(n, dvec3(0, 1, 0), cross(n, dvec3(0, 1, 0))));
    }
}

void coil(Batch& b, dvec3 at)
{
    b.key = Role::canvas, b.col = {0.74f, 0.7f, 0.58f};
    for (int i = 0; i < 3; ++i)
        b.torus(at + dvec3(0, 0.07 + 0.13 * i, 0), {0, 1, 0}, 0.62 - 0.03 * i, 0.07, 16, 5);
    b.key = Role::paint;
}

void break_front(Bulker& k, double side)
{
    Batch& fit = k.s.fittings;
    double z = k.break_z, x = k.B / 2 - 5;
    stair(k.s.lines, {x * side, k.fb, z + 2.9}, {x * side, k.fcy, z + 0.1}, 0.9, RAIL);
    fit.col = {0.62f, 0.64f, 0.64f},
    fit.box({6.5 * k.wide * side, k.fb + 1.05, z + 0.03}, {0.85, 1.85, 0.06});
    fit.col = {0.12f, 0.13f, 0.14f},
    fit.box({(6.5 * k.wide + 0.3) * side, k.fb + 1.05, z + 0.08}, {0.06, 0.22, 0.06});
}

void foremast(Bulker& k)
{
    Batch &s = k.s.structure, &fit = k.s.fittings, &lines = k.s.lines;
    double z = k.mast_z, top = k.masthead, platform = k.fcy + 7.5;
    s.col = ENAMEL;
    s.cyl({0, k.fcy, z + 0.45}, {0, top + 0.9, z + 0.45}, 0.5, 0.2, 10);
    s.box({0, platform, z - 0.2}, {2.2, 0.1, 1.5});
    fit.col = ENAMEL, fit.box({0, top - 0.3, z + 0.05}, {0.45, 0.06, 0.7});
    fit.col = {0.15f, 0.15f, 0.16f},
    fit.cyl({0, top + 0.9, z + 0.45}, {0, top + 1.15, z + 0.45}, 0.12, 0.12, 8);
    double x = 1.05, fore = z - 0.9, aft = z + 0.5;
    rail(lines, {{-x, platform, aft}, {-x, platform, fore}, {x, platform, fore}, {x, platform, aft}}, RAIL,
        0.9);
    ladder(lines, {0, k.fcy, z + 1}, 7.4, {0, 0, -1}, RAIL);
    for (double side : {-1.0, 1.0}) {
        fit.col = ENAMEL,
        fit.cyl({2.2 * side, k.fcy, z + 2.2}, {0.5 * side, platform, z + 0.5}, 0.11, 0.09, 6, false);
        lines.col = {0.3f, 0.31f, 0.32f},
        lines.line({3.4 * side, k.fb, z + 5.5}, {0, top - 2, z + 0.45}, 0.035);
    }
    k.gear.bell({0, k.fcy + 2.4, z - 0.35});
    k.gear.lantern({0, top, z - 0.1});
}

}

void forecastle(Bulker& k)
{
    Slipway& s = k.s;
    s.model.hawse = Hawse{.xl = s.L / 2 - 4.2,
        .yk = s.D + 0.2,
        .deck = {5.6, k.fcy + 0.1, k.bow + 3.4},
        .gypsy = {6.1, k.fcy + 1.9, k.bow + 9.3}};
    for (double side : {-1.0, 1.0}) {
        anchor_gear(k, side), mooring(k, side), break_front(k, side);
        k.gear.vent({2.6 * side, k.fcy, k.bow + 14.5}, ENAMEL, 1.6);
        coil(s.fine, {11.5 * k.wide * side, k.fcy, k.bow + 12.6});
    }
    k.gear.chock({0, k.fcy + 0.6, -k.h.stem_main(s.D + k.h.fc_h + 0.6) + 0.1}, {0, 0, -1});
    k.gear.bitt({0, k.fcy, k.bow + 2.2}, 90);

    Batch& fit = s.fittings;
    fit.col = k.deck_fit, fit.box({0, k.fcy + 0.45, k.bow + 12}, {1.6, 0.9, 1.6}, dmat3(1), false);
    fit.col = HATCH, fit.bbox({0, k.fcy + 0.95, k.bow + 12}, {1.75, 0.12, 1.75}, 0.04);

    double edge = k.h.half(k.h.x_b, s.D + k.h.fc_h) - 0.2, z = k.break_z - 0.15, gap = k.B / 2 - 5;
    auto across = [&](double from, double to) { rail(s.lines, {{from, k.fcy, z}, {to, k.fcy, z}}, RAIL); };
    across(-edge, -gap - 0.6), across(-gap + 0.6, gap - 0.6), across(gap + 0.6, edge);
    foremast(k);
    k.gear.forecastle({k.fcy, k.bow, k.break_z, k.mast_z, k.masthead, k.deck_fit});
}
