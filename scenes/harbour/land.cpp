#include "base/triangulate.h"
#include "scenes/harbour/yard.h"
#include <algorithm>
#include <array>
#include <numeric>
#include <span>
#include <unordered_map>

using namespace SimMath;

static double off_line(dvec2 p, const Polyline& line)
{
    double least = 1e9;
    for (size_t i = 1; i < line.size(); ++i) {
        dvec2 d = line[i] - line[i - 1];
        double t = std::clamp(dot(p - line[i - 1], d) / std::max(dot(d, d), 1e-9), 0.0, 1.0);
        least = std::min(least, length(p - line[i - 1] - d * t));
    }
    return least;
}

std::vector<float> hollows(const LandMesh& land)
{
    std::vector<glm::vec2> around(land.pos.size(), glm::vec2(0));  // sum of rises, of distances
    for (size_t t = 0; t < land.index.size(); ++t) {
        uint32_t a = land.index[t], b = land.index[t % 3 == 2 ? t - 2 : t + 1];
        glm::vec3 way = land.pos[b] - land.pos[a];
        around[a] += glm::vec2(way.y, std::hypot(way.x, way.z)),
            around[b] += glm::vec2(-way.y, std::hypot(way.x, way.z));
    }
    std::vector<float> found(land.pos.size());
    for (size_t i = 0; i < found.size(); ++i) found[i] = around[i].x / std::max(around[i].y, 1.f);
    return found;
}

// In pieces of much the same number of triangles, so that only those in view are drawn: large ones far out,
// small ones where the land is finely made.
void build_land(Yard& y)
{
    constexpr size_t PIECES = 32;
    const LandMesh& land = y.port.ground;
    if (land.index.empty()) return;
    auto normals = land_normals(land.pos, land.index);
    auto deep = hollows(land);
    auto material = std::make_shared<Material>(*y.looks.land);
    const PortLooks& looks = port_looks(y.port.id);
    material->parameters["dry"] = looks.dry;
    material->parameters["rocky"] = looks.rocky;
    Node& all = y.root.add("Land");

    auto show = [&](std::span<const uint32_t> triangles) {
        MeshData data;
        Surface& s = data.surface();
        std::unordered_map<uint32_t, uint32_t> corners;  // of the whole land, to their place here
        for (uint32_t t : triangles)
            for (uint32_t i : std::span(land.index).subspan(3 * t, 3)) {
                auto [at, added] = corners.try_emplace(i, uint32_t(s.vertices.size()));
                s.indices.push_back(at->second);
                if (!added) continue;
                auto [r, g, b, natural] = land.colour[i];
                s.vertices.push_back({.position = land.pos[i],
                    .normal = normals[i],
                    .uv = {float(natural), deep[i]},
                    .color = uint32_t(r) | uint32_t(g) << 8 | uint32_t(b) << 16 | 0xff000000});
            }
        Node& n = all.add("Piece", mesh(std::move(data)));
        n.material = material, n.casts_shadow = false;
    };
    auto middle = [&](uint32_t t) {
        const uint32_t* i = &land.index[3 * t];
        return land.pos[i[0]] + land.pos[i[1]] + land.pos[i[2]];
    };
    auto halve = [&](auto& self, std::span<uint32_t> triangles, size_t pieces) -> void {
        if (pieces < 2 || triangles.size() < 2) return show(triangles);
        Box around;
        for (uint32_t t : triangles) around.add(middle(t));
        int axis = around.size().x > around.size().z ? 0 : 2;
        size_t half = triangles.size() / 2;
        std::ranges::nth_element(triangles, triangles.begin() + ptrdiff_t(half), {},
            [&](uint32_t t) { return std::pair(middle(t)[axis], t); });
        self(self, triangles.first(half), pieces / 2), self(self, triangles.subspan(half), pieces / 2);
    };
    std::vector<uint32_t> triangles(land.index.size() / 3);
    std::iota(triangles.begin(), triangles.end(), 0);
    halve(halve, triangles, PIECES);
}

// A strip of foam on the water along every shore, and the breakers before it; little of both along a town.
void build_surf(Yard& y)
{
    constexpr double SQUARE = 4000;  // m
    std::map<std::pair<int, int>, MeshData> squares;
    auto quad = [&](std::array<dvec3, 4> p, std::array<glm::vec2, 4> uv, float strip, float town) {
        MeshData& data = squares[{int(std::floor(p[0].x / SQUARE)), int(std::floor(p[0].z / SQUARE))}];
        Surface& s = data.surfaces.empty() ? data.surface() : data.surfaces[0];
        auto first = uint32_t(s.vertices.size());
        for (size_t i = 0; i < 4; ++i)
            s.vertices.push_back({.position = glm::vec3(p[i]), .uv = uv[i], .uv2 = {strip, town}});
        for (uint32_t i : {0, 1, 2, 0, 2, 3}) s.indices.push_back(first + i);
    };
    for (const Polyline& land : y.port.data.land) {
        size_t n = land.size();
        if (n < 3) continue;
        double along = 0;
        const bool left = signed_area(land) > 0;  // of its shore lies the land
        auto seaward = [&](size_t i) {
            dvec2 t = land[(i + 1) % n] - land[i % n];
            return length(t) < 0.5 ? dvec2(0) : dvec2(t.y, -t.x) / length(t) * (left ? 1.0 : -1.0);
        };
        auto corner = [&](size_t i) {  // so that the strips of two edges meet
            dvec2 sum = seaward(i + n - 1) + seaward(i);
            return length(sum) < 0.5 ? seaward(i) : sum / std::max(dot(sum, sum) / 2, 0.8);
        };
        for (size_t i = 0; i < n; ++i) {
            dvec2 a = land[i], b = land[(i + 1) % n], mid = (a + b) / 2.0;
            double len = length(b - a);
            if (len < 0.5) continue;
            double town = 1;
            for (const Polyline& city : y.port.data.city)
                if (off_line(mid, city) < 2200) town = 0.35;
            auto width = [&](double r) {
                return town * (14 + 12 * std::sin(0.011 * r) * std::sin(0.0037 * r + 1.3));
            };
            int pieces = std::max(1, int(std::ceil(len / 60)));
            for (int k = 0; k < pieces; ++k) {
                double f0 = double(k) / pieces, f1 = double(k + 1) / pieces;
                dvec2 p0 = mix(a, b, f0), p1 = mix(a, b, f1), out0 = mix(corner(i), corner(i + 1), f0),
                      out1 = mix(corner(i), corner(i + 1), f1);
                double r0 = along + len * f0, r1 = along + len * f1;
                std::array uv{glm::vec2(0, r0), glm::vec2(0, r1), glm::vec2(1, r1), glm::vec2(1, r0)};
                quad({y.at(p0 - out0 * 3.0, 0.35), y.at(p1 - out1 * 3.0, 0.35),
                         y.at(p1 + out1 * width(r1), 0.35), y.at(p0 + out0 * width(r0), 0.35)},
                    uv, 1, float(town));
                dvec2 e0 = p0 + out0 * 2.0, e1 = p1 + out1 * 2.0;
                quad({y.at(e0, -0.3), y.at(e1, -0.3), y.at(e1, 1), y.at(e0, 1)}, uv, 0, float(town));
            }
            along += len;
        }
    }
    Node& all = y.root.add("Surf");
    for (auto& [where, data] : squares) {
        Node& n = all.add("Square", mesh(std::move(data)));
        n.material = y.looks.surf;
        n.range.end = 4000, n.casts_shadow = false;
    }
}
