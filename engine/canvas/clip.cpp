#include "engine/canvas/clip.h"
#include <cmath>

namespace {

using Vertex = Canvas::Vertex;

Vertex between(const Vertex& a, const Vertex& b, float t)
{
    auto mix8 = [&](int shift) {
        float x = float(a.color >> shift & 255), y = float(b.color >> shift & 255);
        return uint32_t(x + (y - x) * t + 0.5f) << shift;
    };
    return {a.x + (b.x - a.x) * t, a.y + (b.y - a.y) * t, uint16_t(std::lround(a.u + (b.u - a.u) * t)),
        uint16_t(std::lround(a.v + (b.v - a.v) * t)), mix8(0) | mix8(8) | mix8(16) | mix8(24)};
}

// Keeps the side where `inside` is positive.
template <class Inside> int cut(const Vertex* from, int n, Vertex* to, Inside inside)
{
    int kept = 0;
    for (int i = 0; i < n; ++i) {
        const Vertex &a = from[i], &b = from[(i + 1) % n];
        float da = inside(a), db = inside(b);
        if (da >= 0) to[kept++] = a;
        if ((da < 0) != (db < 0)) to[kept++] = between(a, b, da / (da - db));
    }
    return kept;
}

}

void clip_triangles(
    std::vector<Vertex>& vertices, std::vector<uint32_t>& indices, size_t first, const Rect& r)
{
    const float l = float(r.x), t = float(r.y), rt = float(r.right()), b = float(r.bottom());
    static std::vector<uint32_t> kept;  // of the frame thread; in the old order: what is later lies on top
    kept.clear();
    for (size_t i = first; i < indices.size(); i += 3) {
        const uint32_t at[3] = {indices[i], indices[i + 1], indices[i + 2]};
        const Vertex v[3] = {vertices[at[0]], vertices[at[1]], vertices[at[2]]};
        auto all = [&](auto out) { return out(v[0]) && out(v[1]) && out(v[2]); };
        if (all([&](auto& p) { return p.x <= l; }) || all([&](auto& p) { return p.x >= rt; })
            || all([&](auto& p) { return p.y <= t; }) || all([&](auto& p) { return p.y >= b; }))
            continue;
        if (all([&](auto& p) { return p.x >= l && p.x <= rt && p.y >= t && p.y <= b; })) {
            kept.insert(kept.end(), at, at + 3);
            continue;
        }
        Vertex one[8], two[8];
        int n = cut(v, 3, one, [&](auto& p) { return p.x - l; });
        n = cut(one, n, two, [&](auto& p) { return rt - p.x; });
        n = cut(two, n, one, [&](auto& p) { return p.y - t; });
        n = cut(one, n, two, [&](auto& p) { return b - p.y; });
        const uint32_t base = uint32_t(vertices.size());
        vertices.insert(vertices.end(), two, two + n);
        for (int k = 2; k < n; ++k)
            kept.insert(kept.end(), {base, base + uint32_t(k) - 1, base + uint32_t(k)});
    }
    indices.resize(first);
    indices.insert(indices.end(), kept.begin(), kept.end());
}
