/*
 * Builds a harbour tug's plating, bulwarks and fenders in the ship's batches. TugLines gives her
 * outline in plan and her sheer; the plating extends these into seven rows from deck to keel,
 * while bulwarks and fenders are placed from the deck's edge. z runs aft, from -L/2 at the stem to
 * L/2 at the transom, and y rises from a zero that lies within the boot band. A batch keeps its
 * colour until the next change, so the order of colour and shape matters.
 */
#include "base/sim_math.h"
#include "engine/mesh/outlines.h"
#include "scenes/ships/traffic/frame.h"
#include "scenes/ships/traffic/tug_parts.h"
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

using glm::dvec3, glm::dmat3;
using namespace Palette;
using SimMath::smoothstep;
using std::clamp, std::max, std::pow;

// Three stretches: a smooth rise from `transom` to 1 at s = 0.18, full breadth until 0.55, then a
// superellipse that closes to 0 at the stem. A higher p keeps the bow fuller: at s = 0.775 t is
// 0.5, which gives 0.87 for p = 2 but 0.71 for p = 1.4.
double TugLines::plan(double s, double transom, double p)
{
    if (s < 0.18) return transom + (1 - transom) * smoothstep(0, 0.18, s);
    double t = clamp((s - 0.55) / 0.45, 0.0, 1.0);
    return pow(max(1 - pow(t, p), 0.0), 1 / p);
}

double TugLines::sheer(double s) const
{
    // The clamp keeps a negative s from pow(), which would give NaN with this exponent. The rise
    // is 1.5 m at the stem but just 0.28 m at s = 0.5.
    return fb + 1.5 * pow(clamp(s, 0.0, 1.0), 2.4);
}

double TugLines::edge(double s) const
{
    // The same shape as rows 0 and 1 below: if one is changed without the other, whatever stands
    // on the deck's edge leaves the plating.
    return B / 2 * plan(s, 0.86, 2.1);
}

namespace {

constexpr Color RUBBER{0.095f, 0.105f, 0.115f}, BOOT{0.05f, 0.05f, 0.055f}, INSIDE{0.86f, 0.87f, 0.86f};
const dvec3 PORT{-1, 1, 1};

// A line along her side, from the deck's edge down to the keel.
struct Row {
    double breadth, transom, fullness;  // share of the beam; see plan()
};
constexpr int ROWS = 7;
constexpr Row rows[ROWS] = {{1, 0.86, 2.1}, {1, 0.86, 2.1}, {0.985, 0.85, 2}, {0.97, 0.84, 1.8},
    {0.955, 0.83, 1.75}, {0.8, 0.62, 1.6}, {0.05, 0.05, 1.4}};

double height(const TugLines& l, int row, double s)
{
    switch (row) {
    case 0:
        return l.sheer(s);
    case 1:
        return l.sheer(s) - 0.4;
    case 2:
        return 0.68 + 0.9 * s * s * s;
    case 3:
        return 0.35;
    case 4:
        return -0.3;
    case 5:
        return l.d * (-0.55 + 0.37 * s * s * s + 0.25 * (1 - smoothstep(0, 0.25, s)));
    default:
        // The keel sweeps up at both ends: it lies at -0.4 d at the transom, near -0.75 d at s =
        // 0.35 and at -0.29 d at the stem.
        return l.d * (-0.82 + 0.53 * s * s + 0.42 * (1 - smoothstep(0, 0.35, s)));
    }
}

dvec3 point(const TugLines& l, int row, double s)
{
    const Row& r = rows[row];
    // The stem is raked: the lower, the further aft a row ends.
    double rake = row < 2 ? 0 : smoothstep(0.73, 1, s) * (0.21 + 0.32 * row);
    // At the stem the rake shifts row 2 aft by 0.21 + 0.32 * 2 = 0.85 m and the keel by 2.13 m;
    // abaft s = 0.73 it is 0.
    return {l.B / 2 * r.breadth * TugLines::plan(s, r.transom, r.fullness), height(l, row, s), l.z(s) + rake};
}

}

void tug_hull(TugPlan& t)
{
    const TugPaint& p = t.paint;
    // One colour for each gap between two rows, from the deck down, hence ROWS - 1 of them. BOOT
    // fills the gap from y = 0.35 to -0.3.
    const Color bands[] = {p.strake, p.hull, p.hull, BOOT, ANTIFOUL, ANTIFOUL};
    plank(t.s, bands, p.deck, [&](double along, int row) { return point(t.lines, row, along); });

    Batch& f = t.s.fittings;
    double d = t.lines.d, z = 0.34 * t.L;
    for (double side : {-1.0, 1.0}) {
        double x = 0.27 * t.B * side;
        f.col = ANTIFOUL, f.cyl({x, -0.4 * d, z}, {x, -1.05 * d, z}, 0.35, 0.3, 8, false);
        f.col = {0.35f, 0.33f, 0.3f};
        f.cyl({x, -1.12 * d, z - 0.9}, {x, -1.12 * d, z + 0.9}, 1.05, 0.95, 10, false);
    }
    f.col = ANTIFOUL, f.box({0, -0.85 * d, 0.14 * t.L}, {0.5, 0.35 * d, 0.22 * t.L});
}

void tug_bulwarks(TugPlan& t)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    const TugPaint& p = t.paint;
    const int n = t.s.order.far ? 8 : 26;
    // Closer toward the bow, where the rail is round.
    auto s_at = [&](int i) { return 0.03 + 0.95 * (1 - pow(1 - double(i) / n, 1.35)); };
    // Each end has its own normal, and neighbouring panels compute the same one at the station
    // they share, so the shading runs on without a crease.
    auto skin = [&](dvec3 a, dvec3 c, dvec3 a_top, dvec3 c_top, dvec3 na, dvec3 nc) {
        uint32_t v = b.vtx(a, na);
        b.vtx(c, nc), b.vtx(c_top, nc), b.vtx(a_top, na);
        b.quad_i(v, v + 1, v + 2, v + 3);
    };
    for (double side : {-1.0, 1.0})
        for (int i = 0; i < n; ++i) {
            double s0 = s_at(i), s1 = s_at(i + 1);
            auto high = [](double s) { return dvec3(0, 1 + 0.25 * smoothstep(0.6, 1, s), 0); };
            dvec3 a = t.lines.at(s0, side, -0.12), c = t.lines.at(s1, side, -0.12),
                  in0 = dvec3(-0.1 * side, 0, 0);
            auto out = [&](double s) {
                // The tangent is a difference over 0.02 in s, turned by 90 degrees in plan. It is
                // taken at side 1 and x alone is mirrored; where the breadth is constant the
                // result is (side, 0, 0).
                dvec3 along = t.lines.at(s + 0.01, 1) - t.lines.at(s - 0.01, 1);
                return normalize(dvec3(-along.z * side, 0, along.x));
            };
            b.col = p.strake, skin(a, c, a + high(s0), c + high(s1), out(s0), out(s1));
            b.col = INSIDE,
            skin(a + in0, c + in0, a + in0 + high(s0), c + in0 + high(s1), -out(s0), -out(s1));
            dvec3 u = a + high(s0) + in0 / 2., v = c + high(s1) + in0 / 2.;
            b.col = p.hull,
            b.box((u + v) / 2. + dvec3(0, 0.03, 0), {0.24, 0.08, distance(u, v) + 0.05}, look(u, v), true);
            if (i % 2) {
                f.col = {0.54f, 0.58f, 0.56f};
                f.bar(a - dvec3(0.42 * side, 0, 0), a + in0 + high(s0) * 0.95, 0.075);
            } else if (s0 < 0.75) {
                f.col = {0.02f, 0.02f, 0.02f};  // freeing port
                f.box((a + c) / 2. + dvec3(-0.05 * side, 0.2, 0), {0.14, 0.3, 0.7}, look(a, c));
            }
        }
    // Across the stern, and lower across the bow, where the towline leads out.
    auto across = [&](double s, double height, double facing) {
        dvec3 a = t.lines.at(s, 1, -0.12), up{0, height, 0}, in{0, 0, -0.1 * facing};
        b.col = p.strake, b.quad(a, a * PORT, a * PORT + up, a + up, {0, 0, facing});
        b.col = INSIDE, b.quad(a + in, a * PORT + in, a * PORT + in + up, a + in + up, {0, 0, -facing});
        b.col = p.hull, b.box(a * dvec3(0, 1, 1) + up + in / 2., {2 * a.x + 0.2, 0.1, 0.24});
    };
    // 0.03 and 0.98 are the first and last stations of s_at(), so these panels join the sides;
    // change them together.
    across(0.03, 1, 1), across(0.98, 0.8, -1);
}

void tug_fenders(TugPlan& t)
{
    Batch &b = t.s.structure, &f = t.s.fittings;
    const TugLines& l = t.lines;
    bool far = t.s.order.far;
    b.key = f.key = Role::rubber, b.col = f.col = RUBBER;

    // The thick roll around her bow, with which she pushes.
    int half = far ? 5 : 14;
    auto roll = [&](int k) {
        // The square packs the stations round the stem, where the breadth grows fastest. With half
        // = 14 the first step out reaches 8 % of the half-beam; equal steps in s would reach 27 %.
        double u = std::abs(double(k)) / half, s = 1 - 0.2 * u * u;
        double x = k == 0 ? 0 : (k > 0 ? 1 : -1) * (l.edge(s) + 0.36 * u);
        return dvec3(x, l.sheer(s) - 0.1, l.z(s) - 0.35);
    };
    std::vector<Ring> rings;
    for (int k = -half; k <= half; ++k) {
        dvec3 along = normalize(roll(std::min(k + 1, half)) - roll(max(k - 1, -half)));
        rings.push_back(circ(roll(k), along, 0.55, far ? 6 : 12));
        if (!far && std::abs(k) % 4 == 0) {
            f.col = {0.18f, 0.18f, 0.175f};
            f.cyl(roll(k) - along * 0.065, roll(k) + along * 0.065, 0.568, 0.568, 12, false);
        }
    }
    b.loft(rings, true, true);

    f.col = RUBBER;
    for (int row = 0; row < 3; ++row)
        for (int c = -2; c <= 2; ++c) {
            double x = c * 0.82, u = std::abs(x) / (t.B / 2);
            f.col = RUBBER.lit(0.013f * float((row + c + 2) % 3));
            f.bbox({x, l.sheer(0.97) - 0.7 - 0.62 * row, -t.L / 2 + 0.03 + 4 * u * u + 0.26 * row},
                {0.78, 0.59, 1.17}, 0.06, turn_y(-0.18 * x));
        }

    const double aft = t.fb - 0.3, edge = l.edge(0);
    f.col = RUBBER;
    f.cyl({-edge + 0.3, aft, t.L / 2 + 0.35}, {edge - 0.3, aft, t.L / 2 + 0.35}, 0.45, 0.45, 12);
    for (double side : {-1.0, 1.0}) {
        f.col = RUBBER;
        f.cyl({(edge - 0.3) * side, aft, t.L / 2 + 0.35}, {(edge + 0.1) * side, aft, t.L / 2 - 1.05}, 0.42,
            0.42, 12);
        // Each piece is 4 % longer than its step and overlaps the next, which closes the joints
        // where the side curves.
        for (int i = 0; i < 14; ++i)
            f.cyl(l.at(0.02 + 0.8 * i / 14, side, 0.12, -0.25),
                l.at(0.02 + 0.8 * (i + 1.04) / 14, side, 0.12, -0.25), 0.24, 0.24, 8, false);
        for (int k = 0; k < 5; ++k) {  // tyres on chains
            double s = 0.22 + 0.09 * k;
            dvec3 at = l.at(s, side, 0.32, -0.75);
            f.col = RUBBER.lit(0.018f * float(k % 3)), f.torus(at, {1, 0, 0}, 0.47, 0.19, 14, 6);
            t.s.lines.col = {0.25f, 0.25f, 0.25f};
            for (double u : {-1.0, 1.0})
                t.s.lines.line(
                    at + dvec3(0, 0.39, 0.24 * u), l.at(s, side, -0.11, 0.98) + dvec3(0, 0, 0.49 * u), 0.05);
        }
    }
    b.key = f.key = Role::paint;
}
