#include "engine/scene/mesh_data.h"

Mesh::Mesh(MeshData d)
    : data(std::move(d))
{
    for (const Surface& s : data.surfaces) {
        for (const Vertex& v : s.vertices) bounds.add(v.position);
        triangles += s.indices.size() / 3;
    }
}
