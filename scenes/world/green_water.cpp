#include "scenes/world/green_water.h"
#include "base/sim_math.h"
#include "scenes/world/sheet.h"
#include <algorithm>
#include <glm/geometric.hpp>

using namespace SimMath;
using glm::dvec3;

namespace {

constexpr int ACROSS = 128, ALONG = 64;  // cells
constexpr double LOW = 0.35,
                 HIGH = 2.4;  // m over the deck: what is lower is covered, what is higher stands on something

// Every point of a triangle that lies in the band, a cell's width apart.
template <class Mark>
void mark_triangle(const dvec3 (&p)[3], double step, double low, double high, Mark&& mark)
{
    const auto [least, most] = std::minmax({p[0].y, p[1].y, p[2].y});
    if (most < low || least > high) return;
    const double longest = std::max(glm::distance(p[0], p[1]), glm::distance(p[0], p[2]));
    const int n = std::clamp(int(longest / step) + 1, 1, 400);
    for (int i = 0; i <= n; ++i)
        for (int j = 0; i + j <= n; ++j) {
            const dvec3 q = p[0] + (p[1] - p[0]) * (double(i) / n) + (p[2] - p[0]) * (double(j) / n);
            if (q.y >= low && q.y <= high) mark(q);
        }
}

}

Image deck_relief(const ShipModel& ship, double deck, double from, double to)
{
    const double width = ship.hull.B, step = std::min(width / ACROSS, (to - from) / ALONG);
    std::vector<float> there(ACROSS * ALONG, 0.f);
    auto mark = [&](dvec3 p) {
        const int x = int((p.x / width + 0.5) * ACROSS), y = int((p.z - from) / (to - from) * ALONG);
        if (x >= 0 && x < ACROSS && y >= 0 && y < ALONG) there[size_t(y * ACROSS + x)] = 1;
    };
    for (const ShipPart& part : ship.parts) {
        if (part.id != PartId::structure && part.id != PartId::fittings && part.id != PartId::gear) continue;
        if (part.instances) {  // their mesh may be on the graphics card already
            const Box b = part.mesh->bounds;
            for (const Instance& one : part.instances->list) {
                const dvec3 middle(one.transform * glm::vec4(b.centre(), 1));
                if (middle.y + 0.3 >= deck + LOW && middle.y < deck + HIGH) mark(middle);
            }
            continue;
        }
        for (const Surface& s : part.mesh->data.surfaces)
            for (size_t i = 0; i + 2 < s.indices.size(); i += 3) {
                dvec3 p[3];
                for (size_t k = 0; k < 3; ++k)
                    p[k] = part.pivot * dvec3(s.vertices[s.indices[i + k]].position);
                if (std::max({p[0].z, p[1].z, p[2].z}) < from || std::min({p[0].z, p[1].z, p[2].z}) > to)
                    continue;
                mark_triangle(p, step, deck + LOW, deck + HIGH, mark);
            }
    }
    auto at = [&](int x, int y) {
        return there[size_t(std::clamp(y, 0, ALONG - 1) * ACROSS + std::clamp(x, 0, ACROSS - 1))];
    };
    Image relief(ACROSS, ALONG, 4);
    std::vector<float> lee(ACROSS, 0.f), before;
    for (int y = 0; y < ALONG; ++y) {
        before = lee;
        for (int x = 0; x < ACROSS; ++x) {
            float round = 0;
            for (int j = -1; j <= 1; ++j)
                for (int i = -1; i <= 1; ++i) round += at(x + i, y + j) / 9;
            // behind what parts it the water closes again
            const float left = before[size_t(std::max(x - 1, 0))],
                        right = before[size_t(std::min(x + 1, ACROSS - 1))];
            lee[size_t(x)] = std::max(round, 0.88f * (0.5f * before[size_t(x)] + 0.25f * (left + right)));
            uint8_t* p = relief.at(x, y);
            p[0] = uint8_t(255 * round), p[1] = uint8_t(255 * lee[size_t(x)]), p[2] = 0, p[3] = 255;
        }
    }
    return relief;
}

namespace {

struct Foredeck {
    const HullForm& h;
    double deck = h.D + h.fc_h, y = deck - h.d, from = -h.stem_main(deck) + 0.25, to = -h.x_b;
};

// Its uv: m to starboard and aft of the stem. uv2: 0; how much broader the water lies for each metre of
// depth.
void lay_sheet(Surface& s, const Foredeck& f)
{
    constexpr int COLUMNS = 30, ROWS = 44;
    add_sheet(s, COLUMNS, ROWS, [&](int i, int j) {
        const double z = std::lerp(f.from, f.to, double(j) / ROWS), share = 2. * i / COLUMNS - 1,
                     half = std::max(f.h.half(-z, f.deck) - 0.05, 0.02),
                     flare = f.h.half(-z, f.deck + 1) - f.h.half(-z, f.deck);
        return Vertex{.position = {share * half, f.y, z},
            .uv = {share * half, z - f.from},
            .uv2 = {0, share * std::max(flare, 0.)}};
    });
}

// Water that falls from an edge. Its uv: m along the edge and down; uv2: 1, m from the stem.
void let_fall(Surface& s, dvec3 a, dvec3 b, dvec3 outward, double height, double aft)
{
    constexpr int ROWS = 6;
    const double wide = glm::distance(a, b);
    add_sheet(s, 1, ROWS, [&](int i, int j) {
        const double down = height * j / ROWS;
        return Vertex{.position = (i ? b : a) + outward * (0.1 + 0.42 * std::sqrt(down)) - dvec3(0, down, 0),
            .normal = outward,
            .uv = {i * wide, down},
            .uv2 = {1, aft}};
    });
}

MeshPtr flood(const Foredeck& f)
{
    MeshData d;
    Surface& s = d.surface();
    lay_sheet(s, f);
    const double edge = f.h.half(f.h.x_b, f.deck) - 0.2, length = f.to - f.from;
    let_fall(s, {-edge, f.y, f.to}, {edge, f.y, f.to}, {0, 0, 1}, f.h.fc_h, length);
    for (double side : {-1., 1.})
        for (double at : {0.3, 0.5, 0.7, 0.88}) {
            const double xl = -std::lerp(f.from, f.to, at);
            const dvec3 a = f.h.pt(xl + 0.3, f.deck + 0.1, side), b = f.h.pt(xl - 0.3, f.deck + 0.1, side);
            const dvec3 out = f.h.nrm(xl, f.deck, side);
            let_fall(s, a, b, normalize(dvec3(out.x, 0, out.z)), 5.5, at * length);
        }
    d.margin = 8;
    return mesh(std::move(d));
}

}

GreenWater::GreenWater(ShipView& own)
    : node(own.node.add("GreenWater"))
{
    node.visible = false, node.casts_shadow = false, node.range.end = 2500;
    const HullForm& h = own.model().hull;
    if (h.fc_h <= 0) return;
    const Foredeck f{h};
    bulwark = h.bw_h;
    node.mesh = flood(f);
    water = std::make_shared<Material>();
    water->program = std::make_shared<Program>("ships/green_water");
    water->blend = Material::Blend::alpha, water->two_sided = true;
    auto relief = std::make_shared<Texture>(deck_relief(own.model(), f.y, f.from, f.to));
    relief->color = relief->repeat = relief->mipmaps = false;
    water->parameters["relief"] = relief;
    water->parameters["deck"] = glm::vec3(h.B, f.to - f.from, h.bw_h);
    node.material = water;
}

void GreenWater::clear()
{
    since = LASTS, seen = 0;
    node.visible = false;
}

void GreenWater::update(const BowSea& bow, const MotionState& m, double span)
{
    if (!water) return;
    if (bow.greens > seen) since = gone = 0, deep = bulwark;
    seen = bow.greens;
    since = std::min(since + span, LASTS);
    node.visible = since < LASTS;
    if (!node.visible) return;
    // While her bow is under it is as deep as the sea outside. What stands over the bulwark is gone at once,
    // the rest has to find the scuppers.
    if (since > 0.6)
        deep = std::min(deep, bulwark) * std::exp(-span / 1.7)
            + std::max(deep - bulwark, 0.) * std::exp(-span / 0.3);
    const double over = bow.immersion - bow.freeboard;
    if (since < 5) deep = std::max(deep, bulwark + over);
    gone += span
        * (2.3 * std::sqrt(WaveField::G * deep) + 5 * std::max(over, 0.));  // a crest itself is quicker
    water->parameters["sea"]
        = glm::vec4(since, deep, std::clamp(3 * m.roll, -0.8, 0.8), std::clamp(4 * m.pitch, -0.7, 0.7));
    water->parameters["gone"] = float(gone);
}
