/*
 * Fits out the raised deck at the bow: anchor gear, moorings, vents, a small hatch, the rail at
 * its after edge and the foremast. Heights count from k.fcy and most places from k.bow, with z
 * growing aft. break_front adds the stairs and doors below the edge, and the rail in forecastle
 * leaves openings that must match those stairs.
 */
#include "scenes/ships/forecastle.h"
#include "scenes/ships/bulk/parts.h"
#include "scenes/ships/deck_gear.h"
#include <algorithm>

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

// Stacks three rings 0.13 apart, each 0.03 narrower than the one below. The key goes back to
// paint, since later drawing in this batch relies on it.
void coil(Batch& b, dvec3 at)
{
    b.key = Role::canvas, b.col = {0.74f, 0.7f, 0.58f};
    for (int i = 0; i < 3; ++i)
        b.torus(at + dvec3(0, 0.07 + 0.13 * i, 0), {0, 1, 0}, 0.62 - 0.03 * i, 0.07, 16, 5);
    b.key = Role::paint;
}

// The stairs rise from the main deck to the forecastle at B / 2 - 5 on each side, the same figure
// as gap in forecastle.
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

}

void forecastle(Bulker& k)
{
    Slipway& s = k.s;
    anchor_gear(s, k.gear,
        {.xl = s.L / 2 - 4.2,
            .yk = s.D + 0.2,
            .deck = {5.6, k.fcy + 0.1, k.bow + 3.4},
            .gypsy = {6.1, k.fcy + 1.9, k.bow + 9.3}});
    bow_moorings(s, k.gear);
    for (double side : {-1.0, 1.0}) {
        break_front(k, side);
        k.gear.vent({2.6 * side, k.fcy, k.bow + 14.5}, ENAMEL, 1.6);
        coil(s.fine, {11.5 * k.wide * side, k.fcy, k.bow + 12.6});
    }
    for (double side : {-1.0, 1.0})
        for (double aft : {6.6, 7.4}) k.gear.roller({9.5 * k.wide * side, k.fcy, k.bow + aft});

    Batch& fit = s.fittings;
    fit.col = k.deck_fit, fit.box({0, k.fcy + 0.45, k.bow + 12}, {1.6, 0.9, 1.6}, dmat3(1), false);
    fit.col = HATCH, fit.bbox({0, k.fcy + 0.95, k.bow + 12}, {1.75, 0.12, 1.75}, 0.04);

    // The rail runs in three pieces with openings of 1.2 m around the stairs, which are 0.9 wide.
    // With B 32, gap is 11 and the opening goes from 10.4 to 11.6. Move the stairs in break_front
    // and gap must follow.
    double edge = k.h.half(k.h.x_b, s.D + k.h.fc_h) - 0.2, z = k.break_z - 0.15, gap = k.B / 2 - 5;
    auto across = [&](double from, double to) { rail(s.lines, {{from, k.fcy, z}, {to, k.fcy, z}}, RAIL); };
    across(-edge, -gap - 0.6), across(-gap + 0.6, gap - 0.6), across(gap + 0.6, edge);
    // The same foot and top are entered as the foremast in house(), so change both together.
    foremast(s, k.gear, {0, k.fcy, k.mast_z + 0.45}, k.lights.fore);
    k.gear.forecastle({k.fcy, k.bow, k.break_z, k.mast_z, k.lights.fore, k.deck_fit});
}
