#include "scenes/ships/forecastle.h"
#include "scenes/ships/deck_gear.h"
#include "scenes/ships/fittings.h"
#include <algorithm>
#include <glm/geometric.hpp>

using glm::dvec3, glm::dmat3;
using namespace Palette;

namespace {

void winch_drum(Batch& b, dvec3 at, double k)
{
    b.col = MACH;
    b.box(at + dvec3(0, 0.12, 0) * k, dvec3(1.5, 0.24, 1.1) * k, dmat3(1), false);
    for (double x : {-0.48, 0.48})
        b.box(at + dvec3(x, 0.5, 0) * k, dvec3(0.12, 0.8, 0.7) * k, dmat3(1), false);
    b.cyl(at + dvec3(-0.7, 0.6, 0) * k, at + dvec3(0.7, 0.6, 0) * k, 0.22 * k, 0.22 * k, 8);
    b.col = {0.5f, 0.48f, 0.42f};
    b.cyl(at + dvec3(-0.4, 0.6, 0) * k, at + dvec3(0.4, 0.6, 0) * k, 0.35 * k, 0.35 * k, 10, false);
}

}

void anchor_gear(Slipway& s, Fittings& gear, const Hawse& h, double scale)
{
    s.model.hawse = h;
    double deck = h.deck.y - 0.1;
    for (double side : {-1.0, 1.0}) {
        const dvec3 flip{side, 1, 1}, gypsy = h.gypsy * flip, hawse = h.deck * flip;
        gear.anchor(h.xl, h.yk, side, scale);
        if (scale < 0.45) {
            winch_drum(s.fittings, {gypsy.x, deck, gypsy.z}, std::max(2 * scale, 0.3));
            continue;
        }
        gear.windlass({gypsy.x - 0.9 * side * scale, deck, gypsy.z + 0.2}, side, scale);
        dvec3 stopper = mix(gypsy, hawse, 0.62);
        stopper.y = deck + 0.55;
        const dvec3 way[] = {gypsy, stopper, hawse};
        gear.chain(way);
        gear.chain_stopper(stopper, hawse - gypsy), gear.hawse_deck(hawse);
        gear.spurling({gypsy.x, deck + 0.55, gypsy.z + scale}, gypsy);
    }
}

void bow_moorings(Slipway& s, Fittings& gear, double scale)
{
    const HullForm& h = s.model.hull;
    double deck = h.D + h.fc_h, y = deck - h.d, length = std::min(h.L / 2 - h.x_b, 0.1 * h.L),
           low = 0.45 * h.bw_h;
    for (double side : {-1.0, 1.0}) {
        for (double at : {0.18, 0.53, 0.82}) {
            double xl = h.L / 2 - at * length, half = h.half(xl, deck), ahead = xl + 1.5 * scale;
            if (half < 2.6 * scale) continue;
            gear.bitt(
                {(half - 2.2 * scale) * side, y, -xl + 0.8 * scale}, half > 0.3 * h.B ? 0 : 35 * side, scale);
            dvec3 n = h.nrm(ahead, deck + low, side), p = h.pt(ahead, deck + low, side);
            n.y = 0;
            gear.chock(p - normalize(n) * 0.08, n, scale);
        }
        Batch& fit = s.fittings;
        fit.col = RAIL;
        double step = std::max(1.8 * scale, 0.8);
        for (double xl = h.x_b + 0.7 * step; xl < h.stem(deck) && h.half(xl, deck + 0.2) > 1.5 * scale;
             xl += step) {
            dvec3 n = h.nrm(xl, deck + low, side), p = h.pt(xl, deck, side);
            n = normalize(dvec3(n.x, 0, n.z));
            fit.box(p + dvec3(0, 0.42 * h.bw_h, 0) - n * 0.4 * scale, {0.42 * scale, 0.84 * h.bw_h, 0.04},
                dmat3(n, dvec3(0, 1, 0), cross(n, dvec3(0, 1, 0))));
        }
    }
    gear.chock({0, y + 0.5 * h.bw_h, -h.stem_main(deck + 0.5 * h.bw_h) + 0.1}, {0, 0, -1}, scale);
    if (scale > 0.45) gear.bitt({0, y, -h.L / 2 + 2.2}, 90, scale);
}

dvec3 foremast(Slipway& s, Fittings& gear, dvec3 foot, double light, double r)
{
    Batch &b = s.structure, &fit = s.fittings, &lines = s.lines;
    double height = light - foot.y, k = r / 0.5, ahead = 0.05 + r, z = foot.z;
    dvec3 lamp{foot.x, light, z - ahead};
    b.col = ENAMEL;
    s.pole(foot, foot + dvec3(0, height + 0.9 * k, 0), r, 0.4 * r, 10);
    b.box({foot.x, light - 0.3 * k, z - 0.7 * ahead}, {0.45 * k, 0.06, 0.8 * ahead});
    fit.col = {0.15f, 0.15f, 0.16f};
    dvec3 truck = foot + dvec3(0, height + 0.9 * k, 0);
    fit.cyl(truck, truck + dvec3(0, 0.25, 0), 0.12 * k, 0.12 * k, 8);
    gear.lantern(lamp);
    if (height < 9) {
        ladder(lines, foot + dvec3(0, 0, r), height - 0.5, {0, 0, -1}, RAIL);
        return lamp;
    }
    double platform = foot.y + std::min(7.5, 0.5 * height), x = 1.05, fore = z - 1.35, aft = z + 0.05;
    b.box({foot.x, platform, z - 0.65}, {2.2, 0.1, 1.5});
    rail(lines, {{-x, platform, aft}, {-x, platform, fore}, {x, platform, fore}, {x, platform, aft}}, RAIL,
        0.9);
    ladder(lines, foot + dvec3(0, 0, 0.55), platform - foot.y, {0, 0, -1}, RAIL);
    for (double side : {-1.0, 1.0}) {
        b.col = ENAMEL;
        s.pole({2.2 * side, foot.y, z + 1.75}, {0.5 * side, platform, z + 0.05}, 0.11, 0.09, 5, false);
        lines.col = {0.3f, 0.31f, 0.32f}, lines.line({3.4 * side, foot.y, z + 2.3}, {0, light - 2, z}, 0.035);
    }
    gear.bell(foot + dvec3(0, 2.4, -r - 0.3));
    return lamp;
}
