#include "scenes/harbour/apron.h"

namespace {

constexpr int LANE = 128, LANES = 4;              // texels
constexpr double ACROSS = 1.5, ALONG = 1.49;      // texels a metre
constexpr double FIRST_ROW = 4, RAIL = LANE / 2;  // where the pier's head and the landward rail lie

}

void Apron::contact(
    const PierFrame& f, double u, double z, double wide, double along, double weight, double feather)
{
    if (f.number > LANES) return;
    const int left = LANE * (f.number - 1);
    const double x = RAIL + left + ACROSS * (u - f.land_rail()), y = FIRST_ROW + ALONG * (z + f.length / 2);
    for (int ring = 3; ring >= 0; --ring) {
        const double t = ring / 3.0, w = (wide / 2 + feather * t) * ACROSS,
                     l = (along / 2 + feather * t) * ALONG;
        const int x0 = std::max(int(std::floor(x - w)), left + 1),
                  x1 = std::min(int(std::ceil(x + w)), left + LANE - 1);
        const int y0 = std::max(int(std::floor(y - l)), 1),
                  y1 = std::min(int(std::ceil(y + l)), shadows.height - 1);
        for (int j = y0; j < y1; ++j)
            for (int i = x0; i < x1; ++i) *shadows.at(i, j) = uint8_t(255 * weight * (1 - 0.87 * t));
    }
}

// One quad a pier. Its texture coordinates are metres from the landward rail and from the head; uv2 says
// where the seaward rail and the far edge of the deck are.
void Apron::put(Yard& y)
{
    Batch b;
    for (const PierFrame& f : pier_frames(y.port)) {
        const double edge = f.width / 2 - 0.5, end = f.length / 2 - 0.5, up = DECK_Y + 0.015;
        auto uv = [&](double u, double z) {
            return dvec2(u - f.land_rail() + LANE * (f.number - 1), z + f.length / 2);
        };
        b.quad_uv(f.at(-edge, up, -end), f.at(edge, up, -end), f.at(edge, up, end), f.at(-edge, up, end),
            {0, 1, 0}, uv(-edge, -end), uv(edge, -end), uv(edge, end), uv(-edge, end));
        auto& vertices = b.surfs[0].vertices;
        for (size_t i = vertices.size() - 4; i < vertices.size(); ++i)
            vertices[i].uv2 = {2 * f.gauge, -f.width / 2 - f.land_rail()};
    }
    if (b.surfs.empty()) return;
    Node& n = y.root.add("Apron", mesh(b.data()));
    n.casts_shadow = false, n.range.end = 5000;
    n.material = std::make_shared<Material>(*y.looks.apron);
    auto contacts = std::make_shared<Texture>(std::move(shadows));
    contacts->color = contacts->repeat = false;
    n.material->parameters["contacts"] = contacts;
}
