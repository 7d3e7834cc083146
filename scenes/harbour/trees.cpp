#include "base/hash.h"
#include "scenes/harbour/yard.h"

using namespace SimMath;

namespace {

constexpr int MOST_IN_STREETS = 1400;

struct Ring {
    double turn, r, y;
};

// A crown of 1 m, round its rings between its foot and its top.
MeshPtr crown(uint32_t sides, std::initializer_list<Ring> rings)
{
    MeshData data;
    Surface& s = data.surface();
    auto add = [&](glm::vec3 p) {
        s.vertices.push_back({.position = p, .normal = glm::normalize(p - glm::vec3(0, 0.5f, 0))});
    };
    add({0, 0, 0});
    for (const Ring& ring : rings)
        for (uint32_t k = 0; k < sides; ++k) {
            double a = 2 * PI * (k + ring.turn) / sides;
            add({ring.r * std::cos(a), ring.y, ring.r * std::sin(a)});
        }
    add({0, 0.93f, 0});
    auto top = uint32_t(s.vertices.size() - 1);
    for (uint32_t k = 0; k < sides; ++k) {
        uint32_t n = (k + 1) % sides, low = 1;
        for (uint32_t i : {0u, low + k, low + n}) s.indices.push_back(i);
        for (; low + 2 * sides <= top; low += sides)
            for (uint32_t i : {low + k, low + sides + k, low + n, low + n, low + sides + k, low + sides + n})
                s.indices.push_back(i);
        for (uint32_t i : {low + k, top, low + n}) s.indices.push_back(i);
    }
    return mesh(std::move(data));
}

}

// In parks and streets; the woods are the ground's.
std::vector<Node*> build_trees(Yard& y)
{
    Random dice(fnv1a(y.port.id) + 3);
    float dry = port_looks(y.port.id).dry;
    Boxes trees{.side = 500};
    auto tree = [&](dvec3 at, double size) {
        double kind = dice.real(), wide = size * dice.real(0.8, 1.2), high = size * dice.real(0.75, 1.15);
        if (kind < 0.25) high *= 1.5, wide *= 0.7;
        double g = dice.real(0.6, 1);
        Color leaves = dice.real() < 0.75 ? Color{0.13f, 0.24f, 0.08f} : Color{0.22f, 0.27f, 0.10f};
        leaves = mix(leaves, {0.17f, 0.18f, 0.10f}, 0.7 * dry).dark(g);
        glm::dmat3 sized{wide, 0, 0, 0, high, 0, 0, 0, wide * dice.real(0.85, 1.15)};
        trees.at({at.x, -at.z})
            .add({turn_y(dice.real(0, 2 * PI)) * sized, at - dvec3(0, 0.12 * size, 0)}, leaves);
    };
    const PortData& d = y.port.data;
    for (const CityTree& t : d.trees) tree(y.at({t.x, t.y}, ashore(y.port.id, {t.x, t.y}, t.z)), t.size);
    int planted = 0;
    for (size_t i = 0; i < d.blocks.size() && planted < MOST_IN_STREETS; i += 2) {
        const CityBlock& b = d.blocks[i];
        const double h = y.district.roof(b);
        if (h <= 0 || h > 45 || dice.real() > 0.7) continue;
        dvec3 off{(b.w / 2 + 3.5) * (dice.real() < 0.5 ? -1 : 1), 0, b.d * dice.real(-0.4, 0.4)};
        dvec3 at = y.at({b.x, b.y}, ashore(y.port.id, {b.x, b.y}, b.z)) + turn_y(-b.rot) * off;
        if (y.port.is_land({at.x, -at.z})) tree(at, dice.real(6, 10)), ++planted;
    }
    const MaterialPtr& leaves = y.looks.solid[HarbourLooks::rock];
    place(y.root, "Crowns", trees, crown(6, {{0, 0.5, 0.38}, {0.5, 0.42, 0.74}}), leaves, {.end = 900});
    return place(y.root, "Trees", trees, crown(4, {{0, 0.46, 0.5}}), leaves, {.end = 6000, .fade = 800});
}
