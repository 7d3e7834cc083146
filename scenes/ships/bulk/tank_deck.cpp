#include "scenes/ships/bulk/parts.h"
#include "scenes/ships/deck_gear.h"

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

constexpr Color GREY{0.72f, 0.74f, 0.74f}, GREEN{0.3f, 0.42f, 0.34f};
constexpr double MAINS[] = {-4.2, -2.8, -1.4, 1.4, 2.8, 4.2};  // x of the cargo lines

void manifold(Bulker& k, double side, double z)
{
    Batch &fit = k.s.fittings, &lines = k.s.lines;
    double x = k.B / 2 - 4.5, fb = k.fb;
    fit.col = GREEN, fit.box({x * side, fb + 0.25, z}, {3, 0.5, 14}, dmat3(1), false);  // catches what drips
    for (int i = 0; i < 4; ++i) {
        double at = z - 4.5 + 3 * i;
        fit.col = GREY,
        fit.cyl({MAINS[3] * side, fb + 1.3, at}, {(x + 1.4) * side, fb + 1.3, at}, 0.3, 0.3, 10, false);
        fit.col = {0.78f, 0.12f, 0.1f},
        fit.cyl({(x + 1.4) * side, fb + 1.3, at}, {(x + 1.5) * side, fb + 1.3, at}, 0.48, 0.48, 12);
        fit.col = GREY;
        for (double u : {0.45, 0.8}) fit.box({x * side * u, fb + 0.6, at}, {0.18, 1.2, 0.3}, dmat3(1), false);
        k.gear.manifold_valve({x * side, fb + 1.3, at}, side);
    }
    double px = x - 3.4;
    fit.col = GREY, fit.box({px * side, fb + 2.6, z}, {1.6, 0.12, 15});
    for (double at : {-7.0, 0.0, 7.0})
        for (double u : {-0.7, 0.7})
            fit.box({px * side + u, fb + 1.3, z + at}, {0.14, 2.6, 0.14}, dmat3(1), false);
    double in = (px - 0.75) * side, out = (px + 0.75) * side, y = fb + 2.66;
    rail(lines, {{in, y, z - 7.4}, {out, y, z - 7.4}, {out, y, z + 7.4}, {in, y, z + 7.4}}, RAIL);
    stair(lines, {px * side, fb, z + 10.2}, {px * side, y, z + 7.5}, 0.8, RAIL);
}

}

void tank_deck(Bulker& k)
{
    Batch &b = k.s.structure, &fit = k.s.fittings, &fine = k.s.fine;
    double from = k.cargo_fwd, to = k.cargo_aft, length = to - from, fb = k.fb, walk = fb + 3.2;
    auto pipe = [&](Color c, double x, double y, double r, int seg) {
        fit.col = c, fit.cyl({x, fb + y, from}, {x, fb + y, to}, r, r, seg, false);
    };
    for (int i = 0; i < 6; ++i)
        pipe(i % 2 ? Color{0.62f, 0.64f, 0.64f} : GREY, MAINS[i], 1, std::abs(MAINS[i]) < 2 ? 0.34 : 0.3, 10);
    pipe({0.55f, 0.57f, 0.57f}, 7.2, 1.6, 0.42, 10), pipe(PIPE_RED, -7.4, 0.9, 0.14, 6);
    for (double z = from + 2; z < to; z += 7) {
        fit.col = GREEN;
        fit.box({0, fb + 0.33, z}, {10.4, 0.66, 0.35}, dmat3(1), false);
        fit.box({7.2, fb + 0.6, z}, {0.3, 1.2, 0.3}, dmat3(1), false);
        fit.box({-7.4, fb + 0.38, z}, {0.2, 0.76, 0.2}, dmat3(1), false);
    }

    b.col = {0.4f, 0.44f, 0.43f}, b.box({0, walk, (from + to) / 2}, {1.3, 0.12, length});  // grating
    for (double z = from + 1; z < to; z += 6) k.gear.catwalk_support({0, fb, z}, walk - fb, GREY);
    for (double x : {-0.65, 0.65}) rail(k.s.lines, {{x, walk, from}, {x, walk, to}}, RAIL);
    stair(k.s.lines, {0, fb, from - 3.4}, {0, walk, from}, 0.9, RAIL);
    stair(k.s.lines, {0, fb, to + 3.4}, {0, walk, to}, 0.9, RAIL);

    double middle = (from + to) / 2 + 0.05 * length;
    for (double side : {-1.0, 1.0}) {
        manifold(k, side, middle);
        k.gear.hose_crane({(k.B / 2 - 9) * side, fb, middle + 10});
        for (int i = 0; i < 6; ++i) {
            double z = from + length * (i + 0.5) / 6, wide = k.B / 58;
            k.gear.tank_hatch({std::max(9.5 * wide, 8.4) * side, fb, z});
            k.gear.tank_valve({6 * side, fb, z - 3});
            fine.col = YELLOW, fine.box({11.5 * wide * side, fb + 0.4, z + 2}, {0.3, 0.8, 0.3});
        }
    }
    for (double z : {from + 6, to - 6}) {  // gas leaves high above the deck
        b.col = GREY, b.cyl({5.5, fb, z}, {5.5, fb + 11, z}, 0.35, 0.3, 8, false);
        b.box({5.5, fb + 11.2, z}, {0.9, 0.6, 0.9});
    }
    k.gear.tank_deck({fb, from, to, walk, MAINS});
}
