#include "engine/mesh/batch.h"
#include <algorithm>
#include <cassert>
#include <glm/geometric.hpp>

using glm::dvec2;
using glm::dvec3;

Batch::Surf& Batch::surf()
{
    auto s = std::ranges::find(surfs, key, &Surf::key);
    return s != surfs.end() ? *s : surfs.emplace_back(Surf{key, {}, {}});
}

static dvec3 unit(dvec3 v)
{
    double length = glm::length(v);
    return length > 0 ? v / length : dvec3(0, 1, 0);
}

uint32_t Batch::vtx(dvec3 p, dvec3 nm)
{
    dvec3 at = xf * p, n = abs(nm);
    dvec2 uv;
    if (hull_uv)
        uv = {-at.z / 51.2, (huv_top - at.y) / 25.6};
    else if (n.y >= n.x && n.y >= n.z)
        uv = dvec2(p.z, p.x) * uvs;
    else
        uv = dvec2(n.x >= n.z ? p.z : p.x, -p.y) * uvs;
    auto& vertices = surf().vertices;
    vertices.push_back({at, unit(xf.basis * nm), uv, {}, rgba8(col), key});
    return uint32_t(vertices.size() - 1);
}

// Toward the back when its dot with the normals is positive: front faces run clockwise.
static dvec3 turn(const std::vector<Vertex>& v, uint32_t a, uint32_t b, uint32_t c)
{
    dvec3 at = v[a].position;
    return cross(dvec3(v[b].position) - at, dvec3(v[c].position) - at);
}

void Batch::quad_i(uint32_t a, uint32_t b, uint32_t c, uint32_t e)
{
    Surf& s = surf();
    const auto& v = s.vertices;
    dvec3 g = turn(v, a, b, e);
    if (dot(g, g) < 1e-12) g = turn(v, b, c, e);
    bool back = dot(g, dvec3(v[a].normal + v[b].normal + v[c].normal + v[e].normal)) > 0;
    if (back) std::swap(b, e);
    s.indices.insert(s.indices.end(), {a, b, c, a, c, e});
}

void Batch::tri_i(uint32_t a, uint32_t b, uint32_t c)
{
    Surf& s = surf();
    const auto& v = s.vertices;
    if (dot(turn(v, a, b, c), dvec3(v[a].normal + v[b].normal + v[c].normal)) > 0) std::swap(b, c);
    s.indices.insert(s.indices.end(), {a, b, c});
}

// The unit normal of a flat face on the side of the hint; zero for one without an area.
static dvec3 facing(dvec3 g, dvec3 nh, double least = 1e-12)
{
    if (dot(g, g) < least) return {};
    g = normalize(g);
    return dot(g, nh) < 0 ? -g : g;
}

void Batch::quad(dvec3 a, dvec3 b, dvec3 c, dvec3 e, dvec3 nh)
{
    dvec3 g = facing(cross(b - a, e - a), nh);
    if (g == dvec3(0)) g = facing(cross(c - b, e - b), nh);
    if (g == dvec3(0)) return;
    uint32_t i = vtx(a, g);
    vtx(b, g), vtx(c, g), vtx(e, g);
    quad_i(i, i + 1, i + 2, i + 3);
}

void Batch::tri(dvec3 a, dvec3 b, dvec3 c, dvec3 nh)
{
    dvec3 g = facing(cross(b - a, c - a), nh);
    if (g == dvec3(0)) return;
    uint32_t i = vtx(a, g);
    vtx(b, g), vtx(c, g);
    tri_i(i, i + 1, i + 2);
}

void Batch::quad_uv(dvec3 a, dvec3 b, dvec3 c, dvec3 e, dvec3 nh, dvec2 ua, dvec2 ub, dvec2 uc, dvec2 ue)
{
    dvec3 g = facing(cross(b - a, e - a), nh, 1e-14);
    if (g == dvec3(0)) return;
    uint32_t i = vtx(a, g);
    vtx(b, g), vtx(c, g), vtx(e, g);
    auto& v = surf().vertices;
    v[i].uv = ua, v[i + 1].uv = ub, v[i + 2].uv = uc, v[i + 3].uv = ue;
    quad_i(i, i + 1, i + 2, i + 3);
}

void Batch::cap(const Ring& ring, dvec3 nh)
{
    dvec3 g = facing(cross(ring[1] - ring[0], ring[2] - ring[0]), nh);
    if (g == dvec3(0)) return;
    dvec3 middle{0};
    for (dvec3 p : ring) middle += p;
    uint32_t centre = vtx(middle / double(ring.size()), g);
    for (dvec3 p : ring) vtx(p, g);
    auto n = uint32_t(ring.size());
    for (uint32_t k = 0; k < n; ++k) tri_i(centre, centre + 1 + k, centre + 1 + (k + 1) % n);
}

void Batch::loft(std::span<const Ring> rings, bool cap0, bool cap1)
{
    size_t n = rings[0].size();
    uint32_t first = 0;
    for (size_t r = 0; r < rings.size(); ++r) {
        const Ring& ring = rings[r];
        assert(ring.size() == n && n >= 3 && rings.size() >= 2);
        const Ring &before = rings[r ? r - 1 : r], &after = rings[std::min(r + 1, rings.size() - 1)];
        dvec3 middle{0};
        for (dvec3 p : ring) middle += p;
        middle /= double(n);
        for (size_t k = 0; k < n; ++k) {
            dvec3 along = after[k] - before[k], out = ring[k] - middle;
            dvec3 normal = cross(ring[(k + 1) % n] - ring[(k + n - 1) % n], along);
            if (dot(normal, normal) < 1e-10) normal = dot(out, out) < 1e-10 ? along : out;
            uint32_t i = vtx(ring[k], dot(normal, out) < 0 ? -normal : normal);
            if (r == 0 && k == 0) first = i;
        }
    }
    for (size_t r = 0; r + 1 < rings.size(); ++r)
        for (size_t k = 0; k < n; ++k) {
            auto here = uint32_t(first + r * n + k), next = uint32_t(first + r * n + (k + 1) % n),
                 up = uint32_t(n);
            quad_i(here, next, next + up, here + up);
        }
    if (cap0) cap(rings[0], rings[0][0] - rings[1][0]);
    if (cap1) cap(rings.back(), rings.back()[0] - rings[rings.size() - 2][0]);
}

MeshData Batch::data(std::span<const MaterialPtr> materials) const
{
    MeshData mesh;
    for (const Surf& s : surfs) {
        if (s.indices.empty()) continue;
        assert(materials.empty() || s.key < materials.size());
        MaterialPtr material = materials.empty() ? nullptr : materials[s.key];
        auto to = std::ranges::find(mesh.surfaces, material, &Surface::material);
        Surface& surface = to != mesh.surfaces.end() ? *to : mesh.surface(material);
        auto base = uint32_t(surface.vertices.size());
        surface.vertices.insert(surface.vertices.end(), s.vertices.begin(), s.vertices.end());
        for (uint32_t i : s.indices) surface.indices.push_back(base + i);
    }
    return mesh;
}
