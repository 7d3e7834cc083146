#include "base/sim_math.h"
#include "engine/mesh/batch.h"
#include "engine/mesh/outlines.h"
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

using glm::dmat3;
using glm::dvec2;
using glm::dvec3;
using SimMath::PI;

void Batch::box(dvec3 center, dvec3 size, const dmat3& basis, bool bottom)
{
    if (!coarse && auto_bevel > 0 && std::min({size.x, size.y, size.z}) >= 5 * auto_bevel)
        return bbox(center, size, auto_bevel, basis, bottom);
    for (int axis = 0; axis < 3; ++axis) {
        int side = (axis + 1) % 3, other = (axis + 2) % 3;
        dvec3 u = basis[side] * size[side] / 2.0, w = basis[other] * size[other] / 2.0;
        for (double sign : {-1.0, 1.0}) {
            if (axis == 1 && sign < 0 && !bottom) continue;
            dvec3 face = center + basis[axis] * (sign * size[axis] / 2);
            quad(face - u - w, face + u - w, face + u + w, face - u + w, basis[axis] * sign);
        }
    }
}

// Each face is drawn in by r at its edges; a strip joins it to its neighbours and shades from one to the
// other.
void Batch::bbox(dvec3 center, dvec3 size, double r, const dmat3& basis, bool bottom)
{
    if (coarse) return box(center, size, basis, bottom);
    dvec3 h = size / 2.0;
    r = std::min(r, 0.8 * std::min({h.x, h.y, h.z}));
    auto up = [](int corner, int axis) { return corner >> axis & 1; };  // a corner's bits: +x, +y, +z
    auto open = [&](int corner) { return !bottom && !up(corner, 1); };

    uint32_t at[3][8]{};
    for (int axis = 0; axis < 3; ++axis)
        for (int corner = 0; corner < 8; ++corner) {
            if (axis == 1 && open(corner)) continue;
            dvec3 p = center;
            for (int k = 0; k < 3; ++k) {
                double reach = k == axis || (k == 1 && open(corner)) ? h[k] : h[k] - r;
                p += basis[k] * (up(corner, k) ? reach : -reach);
            }
            at[axis][corner] = vtx(p, up(corner, axis) ? basis[axis] : -basis[axis]);
        }
    for (int axis = 0; axis < 3; ++axis) {
        int u = 1 << (axis + 1) % 3, w = 1 << (axis + 2) % 3, far = 1 << axis;
        for (int side : {0, far})  // the two faces
            if (axis != 1 || !open(side))
                quad_i(at[axis][side], at[axis][side | u], at[axis][side | u | w], at[axis][side | w]);
        for (int edge : {0, u, w, u | w}) {  // the four edges along the axis
            if (axis != 1 && open(edge)) continue;
            int a = (axis + 1) % 3, b = (axis + 2) % 3;
            quad_i(at[a][edge], at[a][edge | far], at[b][edge | far], at[b][edge]);
        }
    }
    for (int corner = 0; corner < 8; ++corner)
        if (!open(corner)) tri_i(at[0][corner], at[1][corner], at[2][corner]);
}

void Batch::prism(
    std::span<const dvec2> pts, double x0, double x1, double r, std::span<const Color> cols, bool caps)
{
    size_t n = pts.size();
    bool coloured = cols.size() == n, round = r > 0 && !coarse;
    Color before = col;
    dvec2 middle{0};
    for (dvec2 p : pts) middle += p / double(n);

    struct Side {
        dvec2 from, to;
        uint32_t first;  // its vertices: from at x0, from at x1, to at x1, to at x0
    };
    std::vector<Side> sides;
    for (size_t i = 0; i < n; ++i) {
        dvec2 a = pts[i], b = pts[(i + 1) % n], way = b - a;
        double length = glm::length(way), in = round ? std::min(r, 0.4 * length) : 0;
        way /= length;
        dvec2 out{way.y, -way.x};
        if (dot(out, (a + b) / 2.0 - middle) < 0) out = -out;
        a += way * in, b -= way * in;
        if (coloured) col = cols[i];
        dvec3 normal{0, out.y, out.x};
        uint32_t first = vtx({x0, a.y, a.x}, normal);
        vtx({x1, a.y, a.x}, normal), vtx({x1, b.y, b.x}, normal), vtx({x0, b.y, b.x}, normal);
        quad_i(first, first + 1, first + 2, first + 3);
        sides.push_back({a, b, first});
    }
    if (round)
        for (size_t i = 0; i < n; ++i) {
            uint32_t a = sides[i].first, b = sides[(i + 1) % n].first;
            quad_i(a + 3, a + 2, b + 1, b);
        }
    if (caps && r > 0) {
        if (coloured) col = cols.back();
        for (double x : {x0, x1}) {
            Ring ring;
            for (const Side& s : sides) {
                ring.push_back({x, s.from.y, s.from.x});
                if (round) ring.push_back({x, s.to.y, s.to.x});
            }
            cap(ring, {(x == x0) == (x0 < x1) ? -1 : 1, 0, 0});
        }
    }
    col = before;
}

void Batch::cyl(dvec3 p0, dvec3 p1, double r0, double r1, int seg, bool caps)
{
    dvec3 axis = normalize(p1 - p0);
    const Ring rings[] = {circ(p0, axis, r0, segments(seg)), circ(p1, axis, r1, segments(seg))};
    loft(rings, caps, caps);
}

void Batch::bcyl(dvec3 p0, dvec3 p1, double r0, double r1, int seg, double bev, bool caps)
{
    if (coarse) return cyl(p0, p1, r0, r1, seg, caps);
    dvec3 axis = normalize(p1 - p0);
    bev = std::min({bev, 0.6 * std::min(r0, r1), 0.3 * length(p1 - p0)});
    const Ring rings[] = {
        circ(p0, axis, r0 - bev, seg),
        circ(p0 + axis * bev, axis, r0, seg),
        circ(p1 - axis * bev, axis, r1, seg),
        circ(p1, axis, r1 - bev, seg),
    };
    loft(rings, caps, caps);
}

void Batch::bar(dvec3 p0, dvec3 p1, double w)
{
    cyl(p0, p1, 0.7 * w, 0.7 * w, 4, false);
}

// shaders/line.glsl moves the vertices aside: uv.x says to which, uv.y how far.
void Batch::line(dvec3 p0, dvec3 p1, double w)
{
    double length = glm::distance(p0, p1);
    if (length < 1e-6) return;
    int n = int(std::ceil(length / 15));  // its width in pixels is right at the ends of each piece
    uint32_t first = 0;
    for (int k = 0; k <= n; ++k)
        for (int side : {-1, 1}) {
            uint32_t at = vtx(mix(p0, p1, double(k) / n), p1 - p0);
            surf().vertices[at].uv = {side, w / 2};
            if (k == 0 && side < 0) first = at;
        }
    auto& indices = surf().indices;
    for (int k = 0; k < n; ++k)
        for (uint32_t i : {0, 3, 1, 0, 2, 3}) indices.push_back(first + uint32_t(2 * k) + i);
}

void Batch::ball(dvec3 c, double r, int seg, int rings, double lat0, double lat1)
{
    std::vector<Ring> list;
    rings = segments(rings);
    for (int k = 0; k <= rings; ++k) {
        double lat = lat0 + (lat1 - lat0) * k / rings;
        dvec3 centre{c.x, c.y + r * std::sin(lat), c.z};
        list.push_back(circ(centre, {0, 1, 0}, std::max(r * std::cos(lat), 0.02 * r), segments(seg)));
    }
    loft(list, true, true);
}

void Batch::torus(dvec3 c, dvec3 axis, double big_r, double small_r, int seg, int tube)
{
    seg = segments(seg), tube = segments(tube);
    dvec3 a = normalize(axis), u = cross(a, dvec3(0, 1, 0));
    if (dot(u, u) < 1e-6) u = cross(a, dvec3(1, 0, 0));
    u = normalize(u);
    dvec3 w = normalize(cross(a, u));
    uint32_t before = 0;
    for (int i = 0; i <= seg; ++i) {
        double t = 2 * PI * i / seg;
        dvec3 out = u * std::cos(t) + w * std::sin(t);
        uint32_t first = 0;
        for (int k = 0; k < tube; ++k) {
            double f = 2 * PI * k / tube;
            dvec3 normal = out * std::cos(f) + a * std::sin(f);
            uint32_t v = vtx(c + big_r * out + small_r * normal, normal);
            if (k == 0) first = v;
        }
        for (int k = 0; k < tube && i > 0; ++k) {
            auto next = uint32_t((k + 1) % tube), here = uint32_t(k);
            quad_i(before + here, before + next, first + next, first + here);
        }
        before = first;
    }
}
