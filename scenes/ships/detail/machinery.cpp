#include "scenes/ships/detail/machinery.h"
#include "base/sim_math.h"
#include "engine/mesh/outlines.h"
#include <algorithm>

using glm::dvec2, glm::dvec3, glm::dmat3;
using namespace GearPaint;
using namespace Palette;
using SimMath::PI, SimMath::DEG;

namespace {

// Parts that turn about a shaft along x.
struct Shaft {
    Batch& b;
    double y;
    void tube(double from, double to, double r, int seg) const
    {
        b.cyl({from, y, 0}, {to, y, 0}, r, r, seg, false);
    }
    void disc(double from, double to, double r, int seg, double bevel = 0.02) const
    {
        b.bcyl({from, y, 0}, {to, y, 0}, r, r, seg, bevel);
    }
    void rim(double from, double to, double r0, double r1, int seg) const
    {
        std::vector<Ring> rings;
        for (auto [x, r] : {std::pair(from, r0), {from, r1}, {to, r1}, {to, r0}})
            rings.push_back(circ({x, y, 0}, {1, 0, 0}, r, b.coarse ? seg / 2 : seg));
        b.loft(rings);
    }
    void profile(std::span<const dvec2> points, int seg) const  // x and radius
    {
        std::vector<Ring> rings;
        for (dvec2 p : points) rings.push_back(circ({p.x, y, 0}, {1, 0, 0}, p.y, b.coarse ? seg / 2 : seg));
        b.loft(rings, true, true);
    }
};

void hand_wheel(Batch& b, dvec3 at, double r)
{
    b.col = WHEEL, b.torus(at, {0, 1, 0}, r, 0.028, 12, 4);
    b.box(at, {1.9 * r, 0.03, 0.03}), b.box(at, {0.03, 0.03, 1.9 * r});
}

// A band on a drum of radius r; its post stands aft of it.
void brake(GearLayers& l, double x, double y, double r)
{
    l.machinery.col = {0.16f, 0.17f, 0.18f},
    Shaft{l.machinery, y}.rim(x - 0.08, x + 0.08, r - 0.04, r + 0.05, 16);
    const dvec3 top{x, y + 0.15, r + 0.22};
    l.machinery.col = MACH_D, l.machinery.box({x, top.y / 2, top.z}, {0.18, top.y, 0.18}, dmat3(1), false);
    l.fine.col = DARK, l.fine.cyl(top, top + dvec3(0, 0.55, 0), 0.04, 0.04, 5, false);
    hand_wheel(l.fine, top + dvec3(0, 0.58, 0), 0.26);
}

void wound(
    GearLayers& l, double y, double from, double to, double r, Color c, std::initializer_list<double> turns)
{
    l.gear.key = l.fine.key = Role::canvas;
    l.gear.col = c, Shaft{l.gear, y}.tube(from, to, r, 14);
    l.fine.col = c.dark(0.87);
    for (double x : turns) l.fine.torus({x, y, 0}, {1, 0, 0}, r, 0.05, 14, 4);
    l.gear.key = l.fine.key = Role::paint;
}

void stand(GearLayers& l, dvec3 at, double width, std::initializer_list<double> levers)
{
    l.machinery.col = MACH_D, l.machinery.bbox(at + dvec3(0, 0.5, 0), {0.34, 1, 0.3}, 0.03, dmat3(1), false);
    l.machinery.bbox(at + dvec3(0, 1.1, 0), {width, 0.26, 0.4}, 0.03);
    l.fine.col = DARK;
    for (double x : levers) l.fine.bar(at + dvec3(x, 1.22, 0), at + dvec3(x, 1.57, -0.12), 0.035);
}

void link(Batch& b, dvec3 at, dvec3 along, dvec3 across)
{
    constexpr double D = 0.078;  // m, of its steel
    std::vector<Ring> rings;
    constexpr int N = 8;
    for (int i = 0; i <= N; ++i) {
        const double t = 2 * PI * (i + 0.5) / N, c = std::cos(t), s = std::sin(t);
        const dvec3 p = at + along * (c * 2.5 * D + std::copysign(0.4 * D, c)) + across * (s * 1.4 * D);
        rings.push_back(circ(p, across * c * 1.4 - along * s * 2.5, D / 2, 4));
    }
    b.loft(rings);
}

}

void windlass(GearLayers& l)
{
    Batch &m = l.machinery, &fine = l.fine;
    const Shaft s{m, 1.25};
    m.col = MACH_D, m.bbox({0, 0.14, 0}, {6.2, 0.28, 2.5}, 0.04, dmat3(1), false);
    m.col = MACH;
    for (double x : {-2.35, -0.2, 1.9})
        m.bbox({x, 0.75, 0}, {0.42, 1, 1.25}, 0.05, dmat3(1), false),
            s.disc(x - 0.24, x + 0.24, 0.36, 12, 0.04);
    s.tube(-2.6, 2.95, 0.17, 8);
    for (double x : {-2.05, -1.12, -0.45}) s.disc(x - 0.05, x + 0.05, 1.05, 18);
    wound(l, 1.25, -2, -1.17, 0.8, ROPE2, {-1.9, -1.79, -1.68, -1.57, -1.46, -1.35, -1.24});
    wound(l, 1.25, -1.07, -0.5, 0.64, ROPE, {});
    brake(l, -2.05, 1.25, 1.05), brake(l, -0.45, 1.25, 1.05);

    m.col = MACH_D, s.disc(0.12, 0.42, 0.32, 12, 0.03);  // the clutch
    fine.col = DARK, fine.bar({0.27, 1.55, 0}, {0.27, 2.4, 0.55}, 0.05);
    fine.col = WHEEL, fine.ball({0.27, 2.43, 0.57}, 0.07, 6, 3);

    m.col = IRON, s.disc(0.46, 0.54, 0.98, 18), s.disc(1.26, 1.34, 0.98, 18), s.tube(0.54, 1.26, 0.6, 12);
    for (int k = 0; k < 5; ++k) {
        const dmat3 turned = turn_x(72 * k * DEG);
        m.box(dvec3(0.9, 1.25, 0) + turned * dvec3(0, 0.68, 0), {0.62, 0.2, 0.34}, turned);
    }
    m.col = MACH, s.disc(1.36, 1.6, 1, 18, 0.03), brake(l, 1.48, 1.25, 1);
    const dvec2 head[] = {{2.2, 0.5}, {2.3, 0.38}, {2.55, 0.32}, {2.8, 0.36}, {2.95, 0.48}, {3, 0.46}};
    m.col = MACH_D, s.profile(head, 14);

    const dvec3 drive{-3.05, 0, 0};
    auto ahead = [&](double from, double to, double r) {
        m.bcyl(drive + dvec3(0, 1.25, from), drive + dvec3(0, 1.25, to), r, r, 12, 0.04);
    };
    m.col = MACH, m.bbox(drive + dvec3(0, 0.95, 0.15), {1.1, 1.5, 1.8}, 0.08), ahead(-0.75, -0.95, 0.5);
    m.col = HYD, ahead(-0.95, -1.75, 0.38), m.bbox(drive + dvec3(0, 1.25, -1.8), {0.6, 0.6, 0.15}, 0.03);
    fine.col = {0.25f, 0.27f, 0.3f};
    for (double x : {-0.15, 0.15}) {
        const dvec3 p = drive + dvec3(x, 1.25, -1.9), q = p + dvec3(0, -0.8, -0.3);
        fine.bar(p, q, 0.06), fine.bar(q, {p.x, 0.08, p.z - 1.2}, 0.06);
    }
    stand(l, {-1.4, 0, 1.95}, 0.6, {-0.1, 0.12});
    fine.col = {0.8f, 0.1f, 0.08f}, fine.box({-1.4, 1.28, 1.75}, {0.08, 0.08, 0.04});
}

void mooring_winch(GearLayers& l)
{
    Batch& m = l.machinery;
    const Shaft s{m, 1};
    m.col = MACH_D, m.bbox({0, 0.13, 0}, {4.4, 0.26, 2.1}, 0.04, dmat3(1), false);
    m.col = MACH;
    for (double x : {-1.45, 0.82})
        m.bbox({x, 0.6, 0}, {0.38, 0.75, 1.1}, 0.04, dmat3(1), false),
            s.disc(x - 0.22, x + 0.22, 0.3, 12, 0.03);
    s.tube(-1.6, 2.25, 0.15, 8);
    for (double x : {-1.25, -0.55, 0.62}) s.disc(x - 0.045, x + 0.045, 0.9, 16);
    wound(l, 1, -1.2, -0.6, 0.68, ROPE2, {});
    wound(l, 1, -0.5, 0.57, 0.56, ROPE, {-0.4, -0.2, 0, 0.2, 0.4});
    brake(l, -1.25, 1, 0.9), brake(l, 0.62, 1, 0.9);
    m.col = MACH, m.bbox({1.45, 0.75, 0.1}, {0.9, 1.2, 1.4}, 0.06);
    m.col = HYD, m.bcyl({1.45, 0.95, -0.65}, {1.45, 0.95, -1.3}, 0.32, 0.32, 12, 0.04);
    const dvec2 head[] = {{1.92, 0.42}, {2, 0.32}, {2.2, 0.27}, {2.38, 0.31}, {2.48, 0.4}, {2.52, 0.38}};
    m.col = MACH_D, s.profile(head, 12);
    stand(l, {-0.3, 0, 1.6}, 0.5, {0});
}

void chain(GearLayers& l, std::span<const dvec3> way)
{
    constexpr double PITCH = 4 * 0.078;
    l.machinery.col = {0.07f, 0.07f, 0.08f};
    for (size_t i = 0; i + 1 < way.size(); ++i) {
        const dvec3 from = way[i], to = way[i + 1];
        const double length = glm::distance(from, to);
        if (length < 0.01) continue;
        const dvec3 along = (to - from) / length;
        if (l.machinery.coarse) {
            l.machinery.bar(from, to, 0.11);
            continue;
        }
        const dvec3 side
            = normalize(cross(along, std::abs(along.y) < 0.95 ? dvec3(0, 1, 0) : dvec3(1, 0, 0)));
        const int n = std::max(1, int(length / PITCH));
        for (int k = 0; k < n; ++k)
            link(l.machinery, mix(from, to, (k + 0.5) / n), along, k % 2 ? cross(side, along) : side);
    }
}

void chain_stopper(GearLayers& l)
{
    Batch& m = l.machinery;
    m.col = MACH_D, m.bbox({0, 0.06, 0}, {1.2, 0.12, 1.6}, 0.03, dmat3(1), false);
    for (double x : {-0.38, 0.38})
        m.bbox({x, 0.4, 0}, {0.16, 0.6, 1.45}, 0.03, dmat3(1), false),
            m.bbox({x, 0.78, 0.45}, {0.22, 0.2, 0.26}, 0.03);
    m.col = IRON, m.box({0, 0.35, 0}, {0.6, 0.12, 1.4});
    m.cyl({-0.3, 0.32, -0.62}, {0.3, 0.32, -0.62}, 0.16, 0.16, 10);
    m.col = {0.78f, 0.62f, 0.12f}, m.bbox({0, 0.82, 0.18}, {0.95, 0.12, 0.2}, 0.03);
    m.box({0.55, 0.92, 0.2}, {0.25, 0.1, 0.1});
    l.fine.col = DARK, l.fine.bar({0.7, 0.92, 0.2}, {0.7, 0.3, 0.45}, 0.03);
}

void hawse_collar(GearLayers& l)
{
    Batch& m = l.machinery;
    m.col = IRON, m.torus({0, 0.16, 0}, {0, 1, 0}, 0.56, 0.16, 16, 6);
    m.col = {0.02f, 0.02f, 0.025f}, m.cyl({0, -0.1, 0}, {0, 0.06, 0}, 0.5, 0.5, 14);
    m.col = MACH_D, m.bcyl({-1.3, 0, 0.1}, {-1.3, 0.08, 0.1}, 0.56, 0.56, 14, 0.02);
    m.box({-0.74, 0.1, 0.1}, {0.16, 0.14, 0.34}, dmat3(1), false);
}

void spurling(GearLayers& l, double mouth)
{
    Batch& m = l.machinery;
    std::vector<Ring> rings;
    const dvec2 pipe[] = {{0, 0.34}, {mouth - 0.15, 0.32}, {mouth - 0.02, 0.48}, {mouth, 0.5}};
    for (dvec2 p : pipe) rings.push_back(circ({0, p.x, 0}, {0, 1, 0}, p.y, m.coarse ? 7 : 14));
    m.col = IRON, m.loft(rings);
    m.col = {0.02f, 0.02f, 0.02f}, m.cap(circ({0, mouth - 0.04, 0}, {0, 1, 0}, 0.46, 14), {0, 1, 0});
}

void breakwater(GearLayers& l, const DeckBreakwater& w)
{
    Batch& m = l.machinery;
    for (double s : {-1.0, 1.0}) {
        const dvec3 a{0, w.deck_y, w.apex}, e{w.half_width * s, w.deck_y, w.ends}, up{0, w.height, 0};
        const double length = glm::distance(a, e);
        const dmat3 along = facing(e - a);
        dvec3 aft = along * dvec3(s, 0, 0);
        if (aft.z < 0) aft = -aft;
        m.col = w.color, m.bbox((a + e + up) / 2.0, {0.05, w.height, length + 0.05}, 0.01, along, false);
        m.bbox((a + e) / 2.0 + up + aft * 0.1, {0.3, 0.04, length}, 0.01, along);
        const int brackets = std::max(int(length / 1.4), 1);
        for (int k = 0; k <= brackets; ++k) {
            const dvec3 p = mix(a, e, double(k) / brackets), top = p + up - dvec3(0, 0.05, 0),
                        foot = p + aft * 0.7;
            const dvec3 thick = normalize(cross(aft, dvec3(0, 1, 0))) * 0.03;
            for (double t : {-1.0, 1.0}) m.tri(p + thick * t, top + thick * t, foot + thick * t, thick * t);
            m.quad(top + thick, top - thick, foot - thick, foot + thick, aft + dvec3(0, 1, 0));
        }
        m.col = {0.02f, 0.02f, 0.02f};  // what a sea leaves behind runs out below
        const int slots = int(length / 3);
        for (int k = 0; k < slots; ++k)
            m.box(mix(a, e, (k + 0.5) / slots) + dvec3(0, 0.15, 0) - aft * 0.03, {0.02, 0.22, 0.6}, along);
    }
}

void bell(GearLayers& l)
{
    Batch& m = l.machinery;
    m.col = ENAMEL, m.box({0, 0.42, 0.3}, {0.08, 0.08, 0.75}), m.box({0, 0.33, 0}, {0.36, 0.06, 0.08});
    std::vector<Ring> rings;
    const dvec2 shape[]
        = {{0.3, 0.05}, {0.26, 0.14}, {0.12, 0.17}, {0.02, 0.2}, {-0.04, 0.24}, {-0.06, 0.25}};
    for (dvec2 p : shape) rings.push_back(circ({0, p.x, 0}, {0, 1, 0}, p.y, m.coarse ? 6 : 12));
    m.col = BRASS, m.loft(rings, true, false);
    l.fine.col = {0.9f, 0.88f, 0.8f}, l.fine.bar({}, {0, -0.55, 0}, 0.02);
}

void whistle(GearLayers& l)
{
    Batch& m = l.machinery;
    m.col = {0.75f, 0.76f, 0.76f}, m.bbox({0, -0.18, 0.25}, {0.3, 0.12, 0.6}, 0.02);
    m.bcyl({0, 0, 0.45}, {0, 0, 0.1}, 0.13, 0.13, 10, 0.02);
    std::vector<Ring> horn;
    for (auto [z, r] : {std::pair(0.1, 0.07), {-0.35, 0.11}, {-0.62, 0.22}})
        horn.push_back(circ({0, 0, z}, {0, 0, 1}, r, m.coarse ? 6 : 12));
    m.loft(horn, true, false);
    m.col = DARK, m.cap(circ({0, 0, -0.6}, {0, 0, 1}, 0.2, 12), {0, 0, -1});
}

void louvre(GearLayers& l, double width, double height)
{
    Batch& m = l.machinery;
    m.col = {0.16f, 0.17f, 0.18f}, m.box({}, {width, height, 0.04});
    m.col = STEEL;
    const int slats = int(height / 0.16);
    for (int k = 0; k < slats; ++k)
        m.box({0, -height / 2 + (k + 0.5) * height / slats, -0.05}, {width - 0.06, 0.035, 0.1}, turn_x(0.6));
}

void coil(GearLayers& l, double radius, Color c)
{
    for (Batch* b : {&l.gear, &l.fine}) b->key = Role::canvas, b->col = c;
    const int turns = l.gear.coarse ? 1 : 4;
    for (int k = 0; k < turns; ++k)
        l.gear.torus({0, l.gear.coarse ? 0.2 : 0.06 + 0.1 * k, 0}, {0, 1, 0}, radius - 0.03 * k,
            l.gear.coarse ? 0.2 : 0.055, 14, l.gear.coarse ? 8 : 4);
    l.gear.key = l.fine.key = Role::paint;
}

void rope(GearLayers& l, dvec3 from, dvec3 to, Color c)
{
    l.gear.key = Role::canvas, l.gear.col = c;
    l.gear.cyl(from, to, 0.035, 0.035, 5, false), l.gear.key = Role::paint;
}

void hose_crane(GearLayers& l)
{
    constexpr Color YELLOW{0.85f, 0.72f, 0.18f};
    Batch &m = l.machinery, &fine = l.fine;
    auto upright = [&](double from, double to, double r0, double r1) {
        m.bcyl({0, from, 0}, {0, to, 0}, r0, r1, 14, 0.04);
    };
    m.col = YELLOW, upright(0, 0.3, 1.2, 1.15), m.cyl({0, 0.3, 0}, {0, 7, 0}, 0.9, 0.8, 14, false);
    upright(7, 7.3, 1.1, 1.1), m.bbox({0, 8.1, 0.2}, {2.2, 1.6, 2.8}, 0.1);
    m.key = Role::glass, m.col = Palette::GLASS;
    for (double x : {-1.11, 1.11}) m.box({x, 8.35, -0.4}, {0.02, 0.7, 1.2});
    m.box({0, 8.35, -1.21}, {1.4, 0.7, 0.02}), m.key = Role::paint;

    const dvec3 heel{0, 8.6, -1}, tip = heel + 13.0 * dvec3(0, std::sin(22 * DEG), -std::cos(22 * DEG));
    const dvec3 end = mix(heel, tip, 0.333) - dvec3(0, 0.35, 0);
    m.col = YELLOW, m.cyl(heel, tip, 0.38, 0.22, 10), m.bbox(tip - dvec3(0, 0.1, 0), {0.5, 0.5, 0.6}, 0.05);
    m.col = HYD, m.cyl({0, 7.6, -0.8}, end, 0.16, 0.16, 8);
    m.col = CHROME, m.cyl(mix(heel, tip, 0.2) - dvec3(0, 0.3, 0), end, 0.08, 0.08, 6, false);
    fine.col = DARK, fine.bar(tip - dvec3(0, 0.3, 0), tip - dvec3(0, 6, 0), 0.025);
    fine.col = {0.95f, 0.6f, 0.1f}, fine.bbox(tip - dvec3(0, 6.3, 0), {0.35, 0.5, 0.25}, 0.03);
    fine.col = DARK, fine.torus(tip - dvec3(0, 6.7, 0), {1, 0, 0}, 0.12, 0.03, 10, 4);
}

void foam_monitor(GearLayers& l)
{
    Batch& m = l.machinery;
    m.col = FIRE, m.cyl({}, {0, 2.6, 0}, 0.16, 0.16, 8, false), m.bbox({0, 2.65, 0}, {1.3, 0.1, 1.3}, 0.02);
    m.ball({0, 3, 0}, 0.22, 8, 4), m.cyl({0, 3, 0}, {0, 3.35, -1.1}, 0.1, 0.07, 8);
    l.fine.col = RAIL;
    for (double x : {-0.6, 0.6})
        for (double z : {-0.6, 0.6}) l.fine.bar({x, 2.7, z}, {x, 3.6, z}, 0.04);
}

void thruster_tunnel(GearLayers& l, const HullForm& h)
{
    Batch& b = l.gear;
    const double xt = h.L / 2 - 13, yk = h.d / 2;
    for (double side : {-1.0, 1.0}) {
        const dvec3 p = h.pt(xt, yk, side), n = h.nrm(xt, yk, side);
        b.col = {0.02f, 0.02f, 0.025f}, b.cyl(p - n * 0.3, p + n * 0.04, 1.3, 1.3, 16);
        b.col = {0.35f, 0.09f, 0.07f};
        const dvec3 up = normalize(dvec3(0, 1, 0) - n * n.y), across = cross(n, up);
        for (double o : {-1.0, -0.5, 0.0, 0.5, 1.0}) {
            const dvec3 middle = p + n * 0.06 + up * o, w = across * std::sqrt(1.69 - o * o);
            b.bar(middle - w, middle + w, 0.1);
        }
    }
}

void raft(GearLayers& l)
{
    Batch& b = l.gear;
    b.col = MACH;
    for (double z : {-0.4, 0.4}) b.box({0, -0.52, z}, {0.7, 0.46, 0.1}, dmat3(1), false);
    b.col = ENAMEL, b.bcyl({0, 0, -0.65}, {0, 0, 0.65}, 0.36, 0.36, 12, 0.08);
    b.col = DARK;
    for (double z : {-0.3, 0.3}) b.cyl({0, 0, z - 0.03}, {0, 0, z + 0.03}, 0.37, 0.37, 12);
}
