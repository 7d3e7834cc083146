#include "sim/port/land_index.h"
#include <algorithm>

LandIndex::LandIndex(const std::vector<Polyline>& land)
{
    double top = -1e30;
    size_t count = 0;
    y0 = 1e30;
    for (auto& polygon : land)
        for (auto& p : polygon) y0 = std::min(y0, p.y), top = std::max(top, p.y), count++;
    if (count == 0) y0 = top = 0;

    size_t bands = std::clamp<size_t>(count / 4, 1, 8192);
    band = std::max((top - y0) / double(bands), 1e-3);
    auto band_of = [&](double y) { return std::min(size_t((y - y0) / band), bands - 1); };
    auto each_edge = [&](auto f) {
        for (uint32_t k = 0; k < land.size(); k++)
            for (size_t i = 0, n = land[k].size(); i < n; i++) {
                Edge e{land[k][i], land[k][(i + 1) % n], k};
                if (e.a.y == e.b.y) continue;  // a level edge crosses no ray
                auto [lo, hi] = std::minmax(e.a.y, e.b.y);
                for (size_t b = band_of(lo); b <= band_of(hi); b++) f(b, e);
            }
    };
    first.assign(bands + 1, 0);
    each_edge([&](size_t b, const Edge&) { first[b + 1]++; });
    for (size_t b = 0; b < bands; b++) first[b + 1] += first[b];
    edges.resize(first.back());
    auto next = first;
    each_edge([&](size_t b, const Edge& e) { edges[next[b]++] = e; });
}

bool LandIndex::holds(dvec2 m) const
{
    double b = (m.y - y0) / band;
    if (!(b >= 0) || b > double(first.size() - 1)) return false;
    size_t k = std::min(size_t(b), first.size() - 2);
    bool inside = false;
    uint32_t polygon = 0;
    for (size_t i = first[k]; i < first[k + 1]; i++) {
        auto& e = edges[i];
        if (e.polygon != polygon) {
            if (inside) return true;
            polygon = e.polygon;
        }
        if ((e.a.y > m.y) != (e.b.y > m.y) && m.x < e.a.x + (m.y - e.a.y) / (e.b.y - e.a.y) * (e.b.x - e.a.x))
            inside = !inside;
    }
    return inside;
}
