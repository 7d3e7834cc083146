#include "base/sim_math.h"
#include "scenes/ships/detail/machinery.h"
#include "scenes/ships/detail/outfit.h"

using glm::dvec3, glm::dmat3;
using namespace GearPaint;
using namespace Palette;

namespace {

constexpr Color CREAM = hex(0xdce3de), BARE = hex(0x75858a), RUBBER = hex(0x25323a), PAINT = hex(0xedb649),
                GREEN = hex(0x256c5c);

void flat(Batch& b, dvec3 middle, double wide, double deep)
{
    const dvec3 x{wide / 2, 0, 0}, z{0, 0, deep / 2};
    b.quad(middle - x - z, middle + x - z, middle + x + z, middle - x + z, {0, 1, 0});
}

// A pale band and a rail along the bulwark's top, from its after end to the stem.
void capping(GearLayers& l, const HullForm& h, double side)
{
    const int n = l.gear.coarse ? 9 : 26;
    const double deck = h.D + h.fc_h;
    dvec3 before{}, low_before{};
    for (int k = 0; k <= n; ++k) {
        const double f = double(k) / n, t = std::sin(f * SimMath::PI / 2);
        const double top = deck + h.bw_h + 0.6 * f * f;
        auto at = [&](double y) {
            const double xl = h.x_b + t * (h.stem(y) - h.x_b);
            return dvec3(k == n ? 0 : side * h.half(xl, y), y - h.d, -xl);
        };
        const dvec3 out = normalize(dvec3(side * (1 - f), 0, -f)) * 0.028, p = at(top),
                    low = p + (at(deck) - p) * 0.16 + out;
        if (k) {
            l.gear.col = CREAM, l.gear.quad(before, p + out, low, low_before, out);
            l.gear.col = BARE, l.gear.bar(before, p + out, 0.078);
        }
        before = p + out, low_before = low;
    }
}

// Where ropes chafe on the edge of the forecastle's deck.
void doubler(Batch& b, const HullForm& h, double xl, double side)
{
    const double deck = h.D + h.fc_h;
    b.col = BARE;
    for (int k = 0; k < 4; ++k) {
        auto at = [&](int i, double y) {
            const double x = xl + 0.49 * (i - 2);
            return h.pt(x, deck + y, side) + h.nrm(x, deck + y, side) * 0.055;
        };
        b.quad(at(k, -0.32), at(k + 1, -0.32), at(k + 1, 0.08), at(k, 0.08), h.nrm(xl, deck, side));
    }
}

// From the windlasses' drums to the bitts at the stem, ready for a buoy.
void head_ropes(GearLayers& l, const Hawse& hawse, double deck, double bow)
{
    for (double side : {-1.0, 1.0}) {
        const dvec3 drum{(hawse.gypsy.x - 2.5) * side, deck + 1.85, hawse.gypsy.z - 0.3},
            post{0.6 * side, deck + 0.5, bow + 2.2};
        rope(l, drum, post + dvec3(0.24 * side, 0, 0), ROPE2);
        l.gear.key = Role::canvas;
        for (double y : {-0.07, 0.0, 0.07})
            l.gear.torus(post + dvec3(0, y, 0), {0, 1, 0}, 0.25, 0.035, 12, 4);
        l.gear.key = Role::paint;
    }
}

void transom(GearLayers& l, const HullForm& h, double chock)
{
    Batch& b = l.gear;
    const double edge = h.stern(h.D), half = h.half(edge, h.D) - 0.12;
    const Pose before = b.xf, rake{turn_x(std::atan(0.08)), {0, h.fb(), -edge}};
    b.xf = before * rake;
    b.col = BARE, b.box({0, -0.09, 0}, {2 * half, 0.18, 0.075});
    for (double side : {-1.0, 1.0}) {  // below the chocks
        const double x = chock * side;
        b.col = RUBBER, b.box({x, -0.69, 0.028}, {2.34, 1.31, 0.065});
        b.col = BARE, b.box({x, -0.64, 0.083}, {2.17, 1.18, 0.072});
        l.fine.xf = b.xf, l.fine.col = RUBBER;
        for (double u : {-0.94, 0.94})
            for (double y : {-0.2, -1.1}) l.fine.box({x + u, y, 0.133}, {0.085, 0.085, 0.04});
        l.fine.xf = before;
    }
    b.xf = before;
}

// The accommodation ladder's steps, what holds it, and the winch that lowers it.
void gangway(GearLayers& l, dvec3 at, double side)
{
    Batch& b = l.gear;
    b.col = PAINT;
    for (double z : {-2.0, 2.0}) b.box(at + dvec3(-0.25 * side, 0.72, z), {0.6, 1.44, 0.17}, dmat3(1), false);
    b.col = RUBBER,
    b.cyl(at + dvec3(-0.5 * side, 1.45, 7.9), at + dvec3(-0.5 * side, 1.45, 8.7), 0.33, 0.33, 10);
    b.col = PAINT;
    for (double z : {7.8, 8.8}) b.box(at + dvec3(-0.5 * side, 1.4, z), {0.8, 0.5, 0.08});
    l.fine.col = BARE, l.fine.bar(at + dvec3(-0.5 * side, 1.78, 7.9), at + dvec3(0, 2, 6), 0.03);
    l.fine.col = RUBBER;
    for (int i = 0; i < 35; ++i)
        l.fine.box(at + dvec3(0.08 * side, 1.72, -7.06 + 0.41 * i), {0.03, 0.36, 0.075}, turn_x(0.35));
}

// What lowers the boat over the stern when she isn't dropped.
void stern_davit(GearLayers& l, dvec3 foot)
{
    Batch& b = l.gear;
    const dvec3 head = foot + dvec3(0, 12.6, -6.4);
    for (double side : {-1.0, 1.0}) {
        b.col = BARE, b.box(foot + dvec3(2.6 * side, 0.16, -2.6), {0.8, 0.32, 0.92}, dmat3(1), false);
        b.col = PAINT, b.cyl(head + dvec3(1.8 * side, 0, 0), head + dvec3(2.2 * side, 0, 0), 0.33, 0.33, 8);
        b.col = RUBBER, b.bar(head + dvec3(0.23 * side, 0, 0), head + dvec3(0.08 * side, -1.06, 0), 0.055);
    }
    b.col = PAINT, b.box(head - dvec3(0, 1.05, 0), {0.46, 0.42, 0.37});
    l.fine.col = BARE, l.fine.torus(head - dvec3(0, 1.42, 0), {1, 0, 0}, 0.17, 0.046, 9, 4);
}

}

void hull_outfit(OwnFittings& g)
{
    Slipway& s = g.on();
    const HullForm& h = s.model.hull;
    const bool boxes = s.order.type == ShipType::container;
    const double deck = h.fb() + h.fc_h, bow = -h.L / 2;
    if (!s.model.hawse) return;
    g.draw({}, [&](GearLayers& l) {
        for (double side : {-1.0, 1.0}) {
            capping(l, h, side);
            for (double aft : boxes ? std::array{3.0, 8.0, 14.0} : std::array{1.5, 7.5, 12.5})
                doubler(l.gear, h, h.L / 2 - aft, side);
            if (boxes) continue;
            const double mid = s.model.house.front - 17;
            gangway(l, {(h.B / 2 - 0.6) * side, h.fb(), mid}, side);
        }
        head_ropes(l, *s.model.hawse, deck, bow);
        transom(l, h, boxes ? 8 : 9 * h.B / 40.8);
        if (!boxes) stern_davit(l, {0, h.fb(), -h.x_tr});
    });

    // One walks between the windlasses' drives and the hatch to the stores.
    Batch& b = s.fine;
    b.key = Role::letters;
    for (double side : {-1.0, 1.0}) {
        const dvec3 at{0.82 * side, deck + 0.015, bow + (boxes ? 9.3 : 7.6)};
        b.col = GREEN, flat(b, at, 0.94, 5.6);
        b.col = PAINT;
        for (double x : {-0.5, 0.5}) flat(b, at + dvec3(x, 0.002, 0), 0.085, 5.6);
    }
    b.key = Role::paint;
    g.man({turn_y(0.18), {-1.15, deck, bow + (boxes ? 12.9 : 11.4)}}, true);
    g.man({turn_y(-0.52), {2.1, deck, bow + (boxes ? 14.2 : 12.9)}}, false);
}
