/*
 * Skins a hull from a function that gives points on its starboard half, and mirrors them for the
 * port side. Row 0 is the deck edge and the last row the bottom, so there is one row more than
 * there are colour bands. Shell, flat stern, bottom and deck all share these points and therefore
 * meet without gaps.
 */
#include "scenes/ships/traffic/frame.h"
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

using glm::dvec3;
using std::clamp;

void plank(
    Slipway& slip, std::span<const Color> bands, Color deck, const std::function<dvec3(double, int)>& point)
{
    const dvec3 PORT{-1, 1, 1};
    Batch& b = slip.hull;
    const int n = slip.order.far ? 14 : 38, keel = int(bands.size());
    // With 14 steps, i = 7 lands at 0.61 of the length rather than 0.5. The clamps let normal()
    // ask for neighbours beyond the ends.
    auto at = [&](int i, int row) {  // closer toward the bow
        return point(1 - std::pow(1 - double(clamp(i, 0, n)) / n, 1.35), clamp(row, 0, keel));
    };
    auto normal = [&](int i, int row) {
        dvec3 c = cross(at(i + 1, row) - at(i - 1, row), at(i, row + 1) - at(i, row - 1));
        // Where neighbouring points coincide the cross product is almost zero and can't be
        // normalized, so a plausible outward direction stands in.
        if (dot(c, c) < 1e-8) c = row > keel / 2 ? dvec3(1, -0.3, 0) : dvec3(1, 0, 0);
        c = normalize(c);
        if (c.x < 0) c = -c;
        if (row > keel - 2 && at(i, row).x < 0.05 && c.y > 0) c.y = -c.y;
        return c;
    };
    b.key = Role::shell;
    for (int band = 0; band < keel; ++band) {
        b.col = bands[size_t(band)];
        for (dvec3 side : {dvec3(1), PORT}) {
            uint32_t first = 0;
            for (int i = 0; i <= n; ++i)
                for (int row : {band, band + 1}) {
                    uint32_t v = b.vtx(at(i, row) * side, normal(i, row) * side);
                    if (i == 0 && row == band) first = v;
                }
            // A station adds two vertices, upper row then lower, so v + 2 and v + 3 belong to the
            // next one. This needs consecutive indices from vtx.
            for (uint32_t v = first; v < first + 2 * uint32_t(n); v += 2) b.quad_i(v, v + 2, v + 3, v + 1);
        }
        dvec3 high = at(0, band), low = at(0, band + 1);
        b.quad(high, low, low * PORT, high * PORT, {0, 0, 1});
    }
    for (int i = 0; i < n; ++i) {
        dvec3 p = at(i, keel), q = at(i + 1, keel);
        b.quad(p, q, q * PORT, p * PORT, {0, -1, 0});
    }
    b.key = Role::deck, b.col = deck;
    for (int i = 0; i < n; ++i)
        for (dvec3 side : {dvec3(1), PORT}) {  // a little higher in the middle
            dvec3 p = at(i, 0), q = at(i + 1, 0);
            b.quad(p * side, q * side, {0, q.y + 0.12, q.z}, {0, p.y + 0.12, p.z}, {0, 1, 0});
        }
    b.key = Role::paint;
}
