#include "base/triangulate.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/chords.h"
#include <cmath>

// Filled shapes: triangles half a pixel within the edge, and a rim of one pixel on which they fade away.
namespace {

const double TURN = 2 * std::acos(-1.);

double dot(dvec2 a, dvec2 b)
{
    return a.x * b.x + a.y * b.y;
}
double cross(dvec2 a, dvec2 b)
{
    return a.x * b.y - a.y * b.x;
}
double length(dvec2 a)
{
    return std::sqrt(dot(a, a));
}

bool convex(std::span<const dvec2> p)
{
    bool left = false, right = false;
    for (size_t i = 0, n = p.size(); i < n; ++i) {
        const double turn = cross(p[(i + 1) % n] - p[i], p[(i + 2) % n] - p[(i + 1) % n]);
        left |= turn<-1e-9, right |= turn> 1e-9;
    }
    return !(left && right);
}

dvec2 towards(int i, int n)
{
    const double a = TURN * i / n;
    return {std::cos(a), std::sin(a)};
}

}

Canvas::Shape::Shape(std::vector<dvec2> p)
    : points(std::move(p))
    , triangles(triangulate(points))
{
}

void Canvas::face(std::span<const dvec2> p, std::span<const uint32_t> triangles, Color color)
{
    const size_t n = p.size();
    if (n < 3) return;
    start(nullptr);
    const size_t first = indices.size();
    const uint32_t solid = ink(color), faded = ink(color, 0), v = uint32_t(vertices.size());
    const double outward = signed_area(p) > 0 ? 0.5 : -0.5;
    // Doubled points are common: their corner is the one between the nearest sides that have a length.
    auto normal = [&](size_t i, size_t step) {
        for (size_t k = 0; k < n; ++k, i = (i + step) % n) {
            const dvec2 d = p[(i + 1) % n] - p[i];
            if (const double l = length(d); l > 1e-6) return dvec2(d.y, -d.x) / l;
        }
        return dvec2(0, 0);
    };
    dvec2 before = normal(n - 1, n - 1);
    for (size_t i = 0; i < n; ++i) {
        const dvec2 after = normal(i, 1);
        dvec2 mitre = (before + after) / std::max(1 + dot(before, after), 0.2);
        if (const double l = length(mitre); l > 3) mitre *= 3 / l;
        vertex(p[i] - mitre * outward, solid);
        vertex(p[i] + mitre * outward, faded);
        if (length(p[(i + 1) % n] - p[i]) > 1e-6) before = after;
    }
    for (uint32_t t : triangles) indices.push_back(v + 2 * t);
    for (uint32_t i = 0; i < n; ++i) {
        const uint32_t a = v + 2 * i, b = v + 2 * uint32_t((i + 1) % n);
        quad(a, b, b + 1, a + 1);
    }
    clip_from(first);
}

void Canvas::fan(std::span<const dvec2> p, Color color)
{
    fan_triangles.clear();
    for (uint32_t i = 2; i < p.size(); ++i) fan_triangles.insert(fan_triangles.end(), {0, i - 1, i});
    face(p, fan_triangles, color);
}

void Canvas::polygon(std::span<const dvec2> points, Color color)
{
    path.clear();
    for (dvec2 p : points) path.push_back(px(p));
    if (path.size() > 3 && !convex(path))
        face(path, triangulate(path), color);
    else
        fan(path, color);
}

void Canvas::shape(const Shape& s, const Affine& where, Color color)
{
    const Affine all = state.place * where;
    path.clear();
    for (dvec2 p : s.points) path.push_back(all(p));
    face(path, s.triangles, color);
}

void Canvas::triangle(dvec2 a, dvec2 b, dvec2 c, Color ca, Color cb, Color cc)
{
    start(nullptr);
    const size_t first = indices.size();
    const uint32_t v = vertex(px(a), ink(ca));
    vertex(px(b), ink(cb)), vertex(px(c), ink(cc));
    indices.insert(indices.end(), {v, v + 1, v + 2});
    clip_from(first);
}

// Between two circles (px) of n chords, blended from the inner to the outer colour. Neighbours need the same
// n.
void Canvas::band(dvec2 c, int n, double r0, Color c0, double r1, Color c1)
{
    const uint32_t i0 = ink(c0), i1 = ink(c1), v = uint32_t(vertices.size());
    if (r0 <= 0) {
        vertex(c, i0);
        for (int i = 0; i < n; ++i) vertex(c + towards(i, n) * r1, i1);
        for (int i = 0; i < n; ++i)
            indices.insert(indices.end(), {v, v + 1 + uint32_t(i), v + 1 + uint32_t((i + 1) % n)});
        return;
    }
    for (int i = 0; i < n; ++i) vertex(c + towards(i, n) * r0, i0), vertex(c + towards(i, n) * r1, i1);
    for (int i = 0; i < n; ++i) {
        const uint32_t a = v + 2 * uint32_t(i), b = v + 2 * uint32_t((i + 1) % n);
        quad(a, b, b + 1, a + 1);
    }
}

void Canvas::ring(dvec2 centre, double r0, double r1, std::span<const Color> colors)
{
    if (colors.empty() || r1 <= r0) return;
    start(nullptr);
    const size_t first = indices.size();
    const dvec2 c = px(centre);
    r0 *= unit(), r1 *= unit();
    const double soft = std::min(0.5, (r1 - r0) / 2), wide = r1 - r0 - 2 * soft;
    const int n = chords(base_scale, r1, TURN, 10), last = int(colors.size()) - 1;
    band(c, n, std::max(0., r0 - 0.5), colors.front().at(0), r0 + soft, colors.front());
    for (int i = 0; i < last; ++i)
        band(c, n, r0 + soft + wide * i / last, colors[i], r0 + soft + wide * (i + 1) / last, colors[i + 1]);
    band(c, n, r1 - soft, colors.back(), r1 + 0.5, colors.back().at(0));
    clip_from(first);
}

void Canvas::disc(dvec2 c, double r, Color middle, Color edge)
{
    start(nullptr);
    const size_t first = indices.size();
    r *= unit();
    const int n = chords(base_scale, r, TURN, 10);
    if (r < 0.5) edge = edge.faded(4 * r * r), middle = middle.faded(4 * r * r), r = 0.5;  // a speck: fainter
    band(px(c), n, 0, middle, r - 0.5, edge);
    band(px(c), n, r - 0.5, edge, r + 0.5, edge.at(0));
    clip_from(first);
}

void Canvas::disc(dvec2 c, double r, Color color)
{
    disc(c, r, color, color);
}

void Canvas::rect(const Rect& r, Color color)
{
    if (r.empty()) return;
    const dvec2 a = px(r.at()), b = px({r.right(), r.bottom()});
    auto whole = [](double v) { return std::abs(v - std::round(v)) < 0.01; };
    if (!upright() || !(whole(a.x) && whole(a.y) && whole(b.x) && whole(b.y)))
        return polygon({r.at(), {r.right(), r.y}, {r.right(), r.bottom()}, {r.x, r.bottom()}}, color);
    start(nullptr);
    const size_t first = indices.size();
    const uint32_t i = ink(color), v = vertex(a, i);
    vertex({b.x, a.y}, i), vertex(b, i), vertex({a.x, b.y}, i);
    quad(v, v + 1, v + 2, v + 3);
    clip_from(first);
}

// Cut where the blend begins and ends, so that a colour a corner is exact everywhere.
void Canvas::rect(const Rect& r, dvec2 from, Color ca, dvec2 to, Color cb)
{
    const dvec2 way = to - from;
    const double whole = dot(way, way);
    if (r.empty() || whole <= 0) return;
    start(nullptr);
    const size_t first = indices.size();
    auto share = [&](dvec2 p) { return dot(p - from, way) / whole; };
    const dvec2 corners[4] = {r.at(), {r.right(), r.y}, {r.right(), r.bottom()}, {r.x, r.bottom()}};
    for (auto [low, high] : {std::pair{-1e9, 0.}, {0., 1.}, {1., 1e9}}) {
        const uint32_t v = uint32_t(vertices.size());
        for (int i = 0; i < 4; ++i) {
            const dvec2 a = corners[i], b = corners[(i + 1) % 4];
            const double sa = share(a), sb = share(b);
            if (sa >= low && sa <= high) vertex(px(a), ink(mix(ca, cb, std::clamp(sa, 0., 1.))));
            double cuts[2] = {low, high};
            if (sb < sa) std::swap(cuts[0], cuts[1]);
            for (double s : cuts)
                if ((sa < s && s < sb) || (sb < s && s < sa))
                    vertex(px(a + (b - a) * ((s - sa) / (sb - sa))), ink(mix(ca, cb, std::clamp(s, 0., 1.))));
        }
        for (uint32_t i = v + 2; i < vertices.size(); ++i) indices.insert(indices.end(), {v, i - 1, i});
    }
    clip_from(first);
}

void Canvas::glow(const Rect& r, dvec2 centre, double r0, Color inner, double r1, Color outer)
{
    auto within = clip(r);
    start(nullptr);
    const size_t first = indices.size();
    const double far = length(
        {std::max(centre.x - r.x, r.right() - centre.x), std::max(centre.y - r.y, r.bottom() - centre.y)});
    const dvec2 c = px(centre);
    const double k = unit();
    const int n = chords(base_scale, r1 * k, TURN, 10);
    if (r0 > 0 && inner.a > 0) band(c, n, 0, inner, r0 * k, inner);
    band(c, n, r0 * k, inner, r1 * k, outer);
    if (far > r1 && outer.a > 0) band(c, n, r1 * k, outer, far * k * 1.1, outer);
    clip_from(first);
}
