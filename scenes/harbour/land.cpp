#include "scenes/harbour/yard.h"
#include <array>

using namespace SimMath;

namespace {

// How dry and how rocky the country is
std::array<float, 2> climate(std::string_view id)
{
    if (id == "manila") return {0, 0.3f};
    if (id == "singapore") return {0, 0.2f};
    if (id == "cape") return {0.75f, 0.45f};
    if (id == "batangas") return {0.1f, 0.4f};
    if (id == "cebu") return {0.15f, 0.4f};
    return {0, 0.35f};
}

double off_line(dvec2 p, const Polyline& line)
{
    double least = 1e9;
    for (size_t i = 1; i < line.size(); ++i) {
        dvec2 d = line[i] - line[i - 1];
        double t = std::clamp(dot(p - line[i - 1], d) / std::max(dot(d, d), 1e-9), 0.0, 1.0);
        least = std::min(least, length(p - line[i - 1] - d * t));
    }
    return least;
}

}

void build_land(Yard& y)
{
    const LandMesh& land = y.port.ground;
    if (land.index.empty()) return;
    auto normals = land_normals(land.pos, land.index);
    MeshData data;
    Surface& s = data.surface();
    s.vertices.resize(land.pos.size());
    for (size_t i = 0; i < land.pos.size(); ++i) {
        auto [r, g, b, natural] = land.colour[i];
        s.vertices[i] = {.position = land.pos[i],
            .normal = normals[i],
            .uv = {float(natural), 0},
            .color = uint32_t(r) | uint32_t(g) << 8 | uint32_t(b) << 16 | 0xff000000};
    }
    s.indices = land.index;
    Node& n = y.root.add("Land", mesh(std::move(data)));
    n.material = std::make_shared<Material>(*y.looks.land);
    auto [dry, rocky] = climate(y.port.id);
    n.material->parameters["dry"] = dry;
    n.material->parameters["rocky"] = rocky;
    n.casts_shadow = false;
}

// A strip of foam on the water along every shore, and the breakers before it; little of both along a town.
void build_surf(Yard& y)
{
    MeshData data;
    Surface& s = data.surface();
    auto quad = [&](std::array<dvec3, 4> p, std::array<glm::vec2, 4> uv, float strip, float town) {
        auto first = uint32_t(s.vertices.size());
        for (size_t i = 0; i < 4; ++i)
            s.vertices.push_back({.position = glm::vec3(p[i]), .uv = uv[i], .uv2 = {strip, town}});
        for (uint32_t i : {0, 1, 2, 0, 2, 3}) s.indices.push_back(first + i);
    };
    for (const Polyline& land : y.port.data.land) {
        if (land.size() < 3) continue;
        double area = 0, along = 0;
        for (size_t i = 0; i < land.size(); ++i) {
            dvec2 a = land[i], b = land[(i + 1) % land.size()];
            area += a.x * b.y - b.x * a.y;
        }
        for (size_t i = 0; i < land.size(); ++i) {
            dvec2 a = land[i], b = land[(i + 1) % land.size()];
            double len = length(b - a);
            if (len < 0.5) continue;
            dvec2 t = (b - a) / len, out = dvec2(t.y, -t.x) * (area > 0 ? 1.0 : -1.0), mid = (a + b) / 2.0;
            double town = 1;
            for (const Polyline& city : y.port.data.city)
                if (off_line(mid, city) < 2200) town = 0.35;
            auto width = [&](double r) {
                return town * (14 + 12 * std::sin(0.011 * r) * std::sin(0.0037 * r + 1.3));
            };
            int pieces = std::max(1, int(std::ceil(len / 60)));
            for (int k = 0; k < pieces; ++k) {
                double f0 = double(k) / pieces, f1 = double(k + 1) / pieces;
                dvec2 p0 = mix(a, b, f0), p1 = mix(a, b, f1), e0 = p0 + out * 2.0, e1 = p1 + out * 2.0;
                double r0 = along + len * f0, r1 = along + len * f1;
                quad({y.at(p0 - out * 3.0, 0.35), y.at(p1 - out * 3.0, 0.35),
                         y.at(p1 + out * width(r1), 0.35), y.at(p0 + out * width(r0), 0.35)},
                    {glm::vec2(0, r0), {0, r1}, {1, r1}, {1, r0}}, 1, float(town));
                quad({y.at(e0, -0.3), y.at(e1, -0.3), y.at(e1, 1), y.at(e0, 1)},
                    {glm::vec2(0, r0), {0, r1}, {1, r1}, {1, r0}}, 0, float(town));
            }
            along += len;
        }
    }
    Node& n = y.root.add("Surf", mesh(std::move(data)));
    n.material = y.looks.surf;
    n.range.end = 7000, n.casts_shadow = false;
}
