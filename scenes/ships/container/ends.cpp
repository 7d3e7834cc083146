#include "scenes/ships/container/parts.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/forecastle.h"
#include <algorithm>

using glm::dvec3, glm::dmat3;
using namespace Palette;

void ends(BoxShip& k)
{
    Slipway& s = k.s;
    double narrow = std::min(1.0, k.B / 28);
    anchor_gear(s, k.gear,
        {.xl = k.L / 2 - 5.5,
            .yk = s.D + 0.4,
            .deck = {5 * narrow, k.fcy + 0.1, k.bow + 4.6},
            .gypsy = {5.9 * narrow, k.fcy + 1.9, k.bow + 10.8}});
    bow_moorings(s, k.gear);
    foremast(s, k.gear, {0, k.fcy, k.mast_z + 0.45}, k.masthead, 0.55);

    double end = k.h.half(k.h.x_b + 0.9, s.D + k.h.fc_h) - 1.5;
    k.gear.breakwater({k.break_z - 4.5, k.break_z - 0.9, k.fcy, end, 2.4, k.deck.dark(1.25)});

    for (double side : {-1.0, 1.0}) {
        double x = k.B / 2 - 3;
        stair(s.lines, {x * side, k.fb, k.break_z + 2.9}, {x * side, k.fcy, k.break_z + 0.1}, 0.9, RAIL);
        k.gear.mooring_winch({8 * narrow * side, k.fb, k.stern - 5}, 90);
        k.gear.bitt({11.7 * narrow * side, k.fb, k.stern - 3}, 10 * side);
        k.gear.bitt({5.5 * narrow * side, k.fb, k.stern - 2.2}, 90);
        k.gear.chock({8 * narrow * side, k.fb + 0.4, k.stern - 0.2}, {0, 0, 1});
        k.gear.chock({(k.h.half(k.h.x_tr + 6, s.D) - 0.1) * side, k.fb + 0.4, k.stern - 6}, {side, 0, 0});
        std::vector<dvec3> edge = deck_edge(k.h, side, 0.3, 7, 3);
        if (side > 0) edge.push_back({-edge.back().x, edge.back().y, edge.back().z});  // across the transom
        rail(s.lines, edge, RAIL);
    }
    s.cut_scuppers(-k.L / 2 + 18, k.L / 2 - 30, 15);
}
