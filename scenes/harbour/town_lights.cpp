#include "base/hash.h"
#include "base/random.h"
#include "scenes/harbour/yard.h"

using namespace SimMath;

// Windows and street lamps of a town as points that keep their size on screen, and red lamps on what stands
// high.
Node* build_town_lights(Yard& y)
{
    const PortData& d = y.port.data;
    Random dice(fnv1a(y.port.id));
    Inst lamps;
    auto lamp = [&](dvec3 at, double size, Color c) { lamps.add({glm::dmat3(size), at}, c); };
    auto lit = [](double g, Color c) { return Color{float(c.r * g), float(c.g * g), float(c.b * g)}; };
    for (const CityPoint& p : d.city_pts) {
        dvec3 at = y.at({p.x, p.y}, ashore(y.port.id, {p.x, p.y}, p.z) + 3 + 25 * dice.real());
        lamp(at, 0.0034, lit(dice.real(0.55, 1), p.warm ? Color{1, 0.78f, 0.45f} : Color{0.85f, 0.9f, 1}));
    }
    for (dvec3 at : y.streets) {
        double g = dice.real(0.6, 0.95);
        lamp(at, 0.003, lit(g, dice.real() < 0.7 ? Color{1, 0.66f, 0.3f} : Color{0.9f, 0.93f, 1}));
    }
    for (dvec3 at : y.warnings) lamp(at, 0.0045, {1, 0.08f, 0.05f});
    if (lamps.list.empty()) return nullptr;

    // A triangle round the glow, which ends at 0.44 of its size from the middle.
    MeshData glow;
    Surface& s = glow.surface();
    for (auto [x, up] : {std::pair{0.f, 0.88f}, {0.762f, -0.44f}, {-0.762f, -0.44f}})
        s.vertices.push_back({.position = {x, up, 0}, .normal = {0, 0, 1}, .uv = {x + 0.5f, up + 0.5f}});
    s.indices = {0, 1, 2};
    Node& n = y.root.add("TownLights", mesh(std::move(glow)));
    n.instances = lamps.instances(), n.material = y.looks.lamp;
    n.casts_shadow = n.visible = false;
    return &n;
}

// What falls on the piers from their masts.
Node& build_yard_lights(Yard& y)
{
    Node& n = y.root.add("YardLights");
    n.visible = false;
    for (const PierFrame& f : pier_frames(y.port))
        for (double z : {-0.25, 0.25})
            n.lights.push_back({.position = f.at(0, 28, z * f.length),
                .color = f.side > 0 ? Color{0.79f, 0.90f, 1} : Color{1, 0.74f, 0.42f},
                .energy = 8,
                .range = float(0.6 * f.length),
                .falloff = 0.7f,
                .fade_from = 2400,
                .fade_over = 900});
    return n;
}
