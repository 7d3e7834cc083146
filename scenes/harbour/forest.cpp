#include "scenes/harbour/forest.h"
#include "base/hash.h"
#include "scenes/harbour/yard.h"
#include <algorithm>
#include <fmt/format.h>

using namespace SimMath;
using glm::dvec4;

namespace {

constexpr float LOWEST = 2.4f;    // m
constexpr int GREENER = 5;        // than red, of 255
constexpr double STEEPEST = 0.8;  // of a normal's y: 37°
constexpr double GROVES = 1000;   // on a square kilometre, where they stand closest
constexpr double WIDE = 20;       // m from a grove's middle to its trees
constexpr double FADE = 800;      // m

// 0..1: how close the groves stand
double crowded(dvec3 at)
{
    return 0.5 + 0.5 * std::sin(0.0017 * at.x + 1.3) * std::sin(0.0021 * at.z + 0.4);
}

// The woods as `harbour/land` paints them.
struct Woods {
    const Image& patches;
    double dry;

    double noise(dvec3 at, double size, int channel) const
    {
        auto pixel = [&](double m, int n) {
            const double turns = m / size;
            return std::min(int((turns - std::floor(turns)) * n), n - 1);
        };
        return patches.at(pixel(at.x, patches.width), pixel(at.z, patches.height))[channel] / 255.0;
    }

    // `light`: that of the bare ground, less in gullies and on slopes
    bool grow(dvec3 at, double light) const
    {
        light += 0.25 * (noise(at, 610, 0) - 0.5) + 0.14 * (noise(at, 5300, 1) - 0.5);
        return light < 0.24 - 0.17 * dry;
    }

    Color leaves(dvec3 at, double tone) const
    {
        const double t = 0.55 * tone + 0.45 * noise(at, 610, 1);
        auto channel = [&](double deep, double fresh, double parched) {
            return float(std::lerp(std::lerp(deep, fresh, t), parched, dry));
        };
        return srgb(
            {channel(0.009, 0.028, 0.048), channel(0.024, 0.048, 0.050), channel(0.007, 0.012, 0.024)});
    }
};

// A triangle of the land: one corner and the two sides that meet there, with the light of the ground.
struct Slope {
    dvec4 corner, a, b;

    dvec4 any(Random& dice) const
    {
        double u = dice.real(), v = dice.real();
        return u + v > 1 ? corner + a * (1 - u) + b * (1 - v) : corner + a * u + b * v;
    }

    // The place on it beside `p`; no farther than its edge, or trees would hang over a ridge.
    dvec4 beside(dvec4 p, double east, double south) const
    {
        const double x = p.x + east - corner.x, z = p.z + south - corner.z, all = a.x * b.z - a.z * b.x;
        const double u = std::max((x * b.z - z * b.x) / all, 0.0),
                     v = std::max((z * a.x - x * a.z) / all, 0.0);
        const double over = std::max(u + v, 1.0);
        return corner + a * (u / over) + b * (v / over);
    }
};

int plot(double m)
{
    return int(std::floor(m / Forest::PLOT));
}

// Where houses, tanks, sheds and yards stand.
std::vector<std::pair<int, int>> built_up(const Yard& y)
{
    std::vector<std::pair<int, int>> found;
    auto take = [&](dvec3 at, double r) {
        for (int i = plot(at.x - r); i <= plot(at.x + r); ++i)
            for (int j = plot(at.z - r); j <= plot(at.z + r); ++j) found.push_back({i, j});
    };
    for (const CityBlock& b : y.port.data.blocks) take(y.at({b.x, b.y}), std::max(b.w, b.d) / 2);
    for (const Plot& p : y.plots) take(p.at.position, length(p.half));
    for (dvec2 s : y.behind.strips)
        for (double z = 0; z <= BackYard::LONG; z += Forest::PLOT)
            take(y.behind.frame * dvec3(s.x + BackYard::WIDE / 2, 0, s.y + z), BackYard::WIDE / 2);
    std::ranges::sort(found);
    found.erase(std::unique(found.begin(), found.end()), found.end());
    return found;
}

Node& grow(const Forest& f, std::pair<int, int> at, const Forest::Square& square)
{
    Random dice(fnv1a(fmt::format("{} {} {}", f.port->id, at.first, at.second)));
    Boxes trees{.side = 500};
    const Woods woods{f.patches->image, port_looks(f.port->id).dry};
    const LandMesh& land = f.port->ground;
    for (uint32_t t : square.slopes) {
        const uint32_t* i = &land.index[t];
        const dvec3 a = land.pos[i[1]] - land.pos[i[0]], b = land.pos[i[2]] - land.pos[i[0]],
                    up = cross(a, b);
        const double area = length(up) / 2, level = std::abs(up.y) / std::max(2 * area, 1e-9);
        if (level < STEEPEST) continue;
        auto corner = [&](uint32_t k) {
            const double red = linear({land.colour[k][0] / 255.f, 0, 0}).r;
            return dvec4(dvec3(land.pos[k]), red - 0.5 * f.hollows[k] - 0.12 * (1 - level));
        };
        const dvec4 first = corner(i[0]);
        const Slope slope{first, corner(i[1]) - first, corner(i[2]) - first};
        const double groves = area / 1e6 * GROVES * crowded(dvec3(first) + (a + b) / 3.0);
        for (int left = int(groves + dice.real()); left > 0; --left) {
            const dvec4 middle = slope.any(dice);
            for (int tree = 0; tree < 4; ++tree) {
                const double east = dice.real(-WIDE, WIDE), south = dice.real(-WIDE, WIDE),
                             tone = dice.real();
                const dvec4 foot = slope.beside(middle, east, south);
                if (!woods.grow(dvec3(foot), foot.w)) continue;
                if (std::ranges::binary_search(f.built, std::pair(plot(foot.x), plot(foot.z)))) continue;
                const double size = dice.real(10, 18), sunk = 0.08 * size;  // into the undergrowth
                plant(trees, dice, dvec3(foot) - dvec3(0, sunk, 0), size, woods.leaves(dvec3(foot), tone));
            }
        }
    }
    Node& all = f.root->add("Square");
    place(all, "Trees", trees, f.card, f.leaves, {.end = float(f.end), .fade = FADE});
    return all;
}

}

Forest build_forest(Yard& y)
{
    Forest forest{.port = &y.port,
        .hollows = hollows(y.port.ground),
        .built = built_up(y),
        .root = &y.root.add("Forest"),
        .card = y.looks.card,
        .leaves = y.looks.leaves,
        .patches = y.looks.patches};
    const LandMesh& land = y.port.ground;
    auto green = [&](uint32_t i) {
        auto [r, g, b, natural] = land.colour[i];
        return natural && land.pos[i].y >= LOWEST && g > r + GREENER;
    };
    for (uint32_t t = 0; t < land.index.size(); t += 3) {
        const uint32_t* i = &land.index[t];
        if (!green(i[0]) || !green(i[1]) || !green(i[2])) continue;
        const dvec3 middle = dvec3(land.pos[i[0]] + land.pos[i[1]] + land.pos[i[2]]) / (3 * Forest::SIDE);
        forest.squares[{int(std::floor(middle.x)), int(std::floor(-middle.z))}].slopes.push_back(t);
    }
    return forest;
}

void Forest::update(dvec3 eye)
{
    auto away = [&](std::pair<int, int> place) {
        return std::hypot((place.first + 0.5) * SIDE - eye.x, (place.second + 0.5) * SIDE + eye.z);
    };
    for (int made = 0; made < A_FRAME && !squares.empty(); ++made) {  // the nearest first
        auto next = std::ranges::min_element(
            squares, {}, [&](const auto& s) { return s.second.trees ? 1e9 : away(s.first); });
        if (next->second.trees || away(next->first) > end + 0.71 * SIDE) break;
        next->second.trees = &grow(*this, next->first, next->second);
    }
    for (auto& [place, square] : squares)
        if (square.trees && away(place) > end + 1.6 * SIDE) root->take(*square.trees), square.trees = nullptr;
}

void Forest::reach(double m)
{
    end = m;
    if (!root) return;
    for (auto& square : root->children())
        for (auto& trees : square->children()) trees->range = {.end = float(end), .fade = FADE};
}
