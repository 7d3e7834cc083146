#include "engine/mesh/sift.h"
#include <algorithm>
#include <numeric>
#include <tuple>

MeshData without_small(const MeshData& all, float metres)
{
    MeshData out;
    out.margin = all.margin;
    for (const Surface& from : all.surfaces) {
        const size_t n = from.vertices.size();
        std::vector<uint32_t> order(n), thing(n);
        std::iota(order.begin(), order.end(), 0u), std::iota(thing.begin(), thing.end(), 0u);
        auto whose = [&](uint32_t v) {
            while (thing[v] != v) v = thing[v] = thing[thing[v]];
            return v;
        };
        auto place = [&](uint32_t v) {
            const glm::vec3& p = from.vertices[v].position;
            return std::tuple(p.x, p.y, p.z);
        };
        std::ranges::sort(order, {}, place);
        for (size_t i = 1; i < n; ++i)
            if (place(order[i]) == place(order[i - 1])) thing[whose(order[i])] = whose(order[i - 1]);
        for (size_t i = 0; i + 2 < from.indices.size(); i += 3)
            for (size_t k : {1, 2}) thing[whose(from.indices[i + k])] = whose(from.indices[i]);
        std::vector<Box> around(n);
        for (uint32_t v = 0; v < n; ++v) around[whose(v)].add(from.vertices[v].position);

        Surface& to = out.surface(from.material);
        std::vector<uint32_t> moved(n, UINT32_MAX);
        for (size_t i = 0; i < from.indices.size(); ++i) {
            const uint32_t v = from.indices[i];
            const glm::vec3 size = around[whose(v)].size();
            if (std::max({size.x, size.y, size.z}) < metres) continue;
            if (moved[v] == UINT32_MAX)
                moved[v] = uint32_t(to.vertices.size()), to.vertices.push_back(from.vertices[v]);
            to.indices.push_back(moved[v]);
        }
    }
    return out;
}
