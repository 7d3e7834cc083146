#include "scenes/ships/funnel_haze.h"
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

static MeshPtr puffs()
{
    constexpr int N = 24;
    MeshData data;
    Surface& s = data.surface();
    for (int j = 0; j < N; ++j) {
        const uint32_t first = uint32_t(s.vertices.size());
        for (glm::vec2 c : {glm::vec2(-1, -1), {1, -1}, {1, 1}, {-1, 1}})
            s.vertices.push_back({.position = {c, float(j) / N}});
        for (uint32_t k : {0u, 1u, 2u, 0u, 2u, 3u}) s.indices.push_back(first + k);
    }
    data.margin = 150;
    return mesh(std::move(data));
}

FunnelHaze::FunnelHaze(Node& parent, const ShipModel& ship, TexturePtr noise)
    : node(parent.add("StackHeat", puffs()))
    , look(std::make_shared<Material>())
{
    const HouseFigures& f = ship.house;
    const double high = f.funnel.top - f.funnel.foot.y;
    mouth
        = {f.funnel.foot.x, f.funnel.top + 1.5, f.funnel.foot.z + 0.04 * high - 0.25 * f.funnel_half_length};
    look->program = std::make_shared<Program>("ships/uptake");
    look->blend = Material::Blend::alpha, look->two_sided = true, look->priority = -1;
    look->parameters["noise_map"] = std::move(noise);
    node.material = look;
    node.free = true, node.casts_shadow = node.visible = false;
    node.range = {.end = 620};
}

void FunnelHaze::update(const Air& a, bool shown)
{
    node.visible = shown && a.load > 0.055;
    if (!node.visible) return;
    constexpr double MOST = 18.5;  // m/s: faster, it would be gone at once
    const double speed = glm::length(a.past);
    const glm::dvec3 drift = speed > MOST ? a.past * (MOST / speed) : a.past;
    node.pose.position = a.ship * mouth;
    look->parameters["motion"] = glm::vec4(
        drift.x, drift.z, std::fmod(a.time, 1820), std::clamp(a.load, 0., 1.) * (a.night ? 0.55 : 1));
}
