#include "engine/scene/mesh_data.h"
#include <algorithm>
#include <glm/geometric.hpp>
#include <map>
#include <utility>

// Also when the eye has moved a little, as a head does.
static bool faces(const glm::vec3 (&corner)[3], glm::vec3 eye)
{
    constexpr float MOVED = 0.15f;  // m
    const glm::vec3 normal = cross(corner[1] - corner[0], corner[2] - corner[0]);
    return dot(normal, corner[0] - eye) >= -MOVED * length(normal);
}

void cut(MeshData& data, int axis, std::span<const std::vector<glm::vec3>> places)
{
    constexpr size_t PIECES = 8, LEAST = 3000;  // indices that are worth it
    struct Part {
        Box bounds;
        std::vector<uint32_t> indices;
    };
    for (Surface& s : data.surfaces) {
        if (s.indices.size() < LEAST) continue;
        Box all;
        for (const Vertex& v : s.vertices) all.add(v.position);
        const float length = std::max(all.size()[axis], 1e-3f);
        std::map<std::pair<uint8_t, size_t>, Part> parts;
        for (size_t i = 0; i + 2 < s.indices.size(); i += 3) {
            glm::vec3 corner[3];
            Box b;
            for (size_t k = 0; k < 3; ++k) b.add(corner[k] = s.vertices[s.indices[i + k]].position);
            uint8_t seen = places.empty() ? 255 : 0;
            for (size_t p = 0; p < places.size(); ++p)
                seen |= uint8_t(
                    std::ranges::any_of(places[p], [&](glm::vec3 e) { return faces(corner, e); }) << p);
            const auto at = size_t((b.centre()[axis] - all.low[axis]) / length * PIECES);
            Part& part = parts[{seen, std::min(at, PIECES - 1)}];
            part.bounds.add(b), part.indices.insert(part.indices.end(), &s.indices[i], &s.indices[i] + 3);
        }
        s.indices.clear(), s.sections.clear();
        for (const auto& [key, part] : parts) {
            s.indices.insert(s.indices.end(), part.indices.begin(), part.indices.end());
            s.sections.push_back({part.bounds, uint32_t(s.indices.size()), key.first});
        }
    }
}

Surface& MeshData::surface(MaterialPtr material)
{
    return surfaces.emplace_back(Surface{{}, {}, std::move(material)});
}

Mesh::Mesh(MeshData d)
    : data(std::move(d))
{
    for (const Surface& s : data.surfaces) {
        for (const Vertex& v : s.vertices) bounds.add(v.position);
        triangles += s.indices.size() / 3;
    }
}

MeshPtr mesh(MeshData data)
{
    return std::make_shared<Mesh>(std::move(data));
}
