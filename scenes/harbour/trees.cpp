#include "base/hash.h"
#include "scenes/harbour/yard.h"

using namespace SimMath;

constexpr int MOST_IN_STREETS = 1400;

void plant(Boxes& trees, Random& dice, dvec3 at, double size, Color leaves)
{
    double kind = dice.real(), wide = size * dice.real(0.8, 1.2), high = size * dice.real(0.75, 1.15);
    if (kind < 0.25) high *= 1.5, wide *= 0.7;
    Inst& here = trees.at({at.x, -at.z});
    here.add({glm::dmat3{wide, 0, 0, 0, high, 0, 0, 0, wide}, at - dvec3(0, 0.04 * size, 0)}, leaves);
    here.list.back().data = {dice.real(), dice.real(), 0, 0};
}

// In parks and streets; those on the hills are the forest's.
std::vector<Node*> build_trees(Yard& y)
{
    Random dice(fnv1a(y.port.id) + 3);
    float dry = port_looks(y.port.id).dry;
    Boxes trees{.side = 500};
    auto tree = [&](dvec3 at, double size) {
        double g = dice.real(0.6, 1);
        Color leaves = dice.real() < 0.75 ? Color{0.13f, 0.24f, 0.08f} : Color{0.22f, 0.27f, 0.10f};
        plant(trees, dice, at, size, mix(leaves, {0.17f, 0.18f, 0.10f}, 0.7 * dry).dark(g));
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
    return place(y.root, "Trees", trees, y.looks.card, y.looks.leaves, {.end = 6000, .fade = 800});
}
