#include "engine/canvas/canvas.h"
#include "engine/canvas/chords.h"
#include <cmath>
#include <glm/common.hpp>

// The outline of a box with round corners, `steps` chords a corner, into `path`.
void Canvas::rounded(const Rect& r, double radius, int steps)
{
    radius = std::clamp(radius, 0., std::min(r.w, r.h) / 2);
    const dvec2 corners[4] = {{r.x + radius, r.y + radius}, {r.right() - radius, r.y + radius},
        {r.right() - radius, r.bottom() - radius}, {r.x + radius, r.bottom() - radius}};
    path.clear();
    for (int k = 0; k < 4; ++k)
        for (int i = 0; i <= steps; ++i) {
            const double a = std::acos(-1.) * (1 + (k + (steps ? double(i) / steps : 0.)) / 2);
            path.push_back(corners[k] + dvec2(std::cos(a), std::sin(a)) * radius);
        }
}

// Darkest along the edge and gone `spread` further out. Under a box that stands still there is none: a
// see-through face keeps its colour.
void Canvas::shade(const Rect& r, double radius, int steps, const BoxStyle& s, double scale)
{
    constexpr int RINGS = 5;
    start(nullptr);
    const Rect cast = r.moved(s.drop * scale);
    const uint32_t n = uint32_t(4 * (steps + 1));
    uint32_t before = 0;
    for (int i = 0; i <= RINGS; ++i) {
        const double t = double(i) / RINGS, out = t * s.spread * scale;
        rounded(cast.grown(out), radius + out, steps);
        const uint32_t color = ink(s.shadow, (1 - t) * (1 - t)), v = uint32_t(vertices.size());
        for (dvec2 p : path) vertex(p, color);
        if (i)
            for (uint32_t k = 0; k < n; ++k) quad(before + k, before + (k + 1) % n, v + (k + 1) % n, v + k);
        else if (s.drop != dvec2(0, 0))
            for (uint32_t k = 2; k < n; ++k) indices.insert(indices.end(), {v, v + k - 1, v + k});
        before = v;
    }
}

void Canvas::box(const Rect& at, const BoxStyle& s)
{
    if (at.empty()) return;
    if (!upright()) {  // turned: as a plain face with its border
        const Affine turned = state.place;
        const double k = unit();
        const int steps = chords(base_scale, s.radius * k, std::acos(0.), 1);
        auto outline = [&](double in) {
            rounded(at.grown(-in), s.radius - in, steps);
            for (dvec2& p : path) p = turned(p);
        };
        if (s.face.a > 0) outline(0), fan(path, s.face);
        if (s.border.a > 0 && s.width > 0) outline(s.width / 2), stroke(path, s.border, s.width * k, true);
        return;
    }

    // Sides on whole pixels: else a border of one pixel is a smear over two.
    const dvec2 k{state.place.x.x, state.place.y.y}, a = glm::round(px(at.at())),
                                                     b = glm::round(px({at.right(), at.bottom()}));
    const Rect r{a.x, a.y, std::max(b.x - a.x, 1.), std::max(b.y - a.y, 1.)};
    const double radius = std::min(s.radius * k.x, std::min(r.w, r.h) / 2);
    const double width = s.width > 0 ? std::max(1., std::round(s.width * k.x)) : 0;
    const int steps = radius < 0.5 ? 0 : chords(base_scale, radius, std::acos(0.), 1);

    const size_t first = indices.size();
    if (s.shadow.a > 0 && s.spread > 0) shade(r, radius, steps, s, k.x);
    clip_from(first);
    if (s.face.a > 0) rounded(r, radius, steps), fan(path, s.face);
    if (s.border.a > 0 && width > 0) {
        rounded(r.grown(-width / 2), radius - width / 2, steps);
        stroke(path, s.border, width, true);
    }
}
