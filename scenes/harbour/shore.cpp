#include "scenes/harbour/harbour.h"

using namespace SimMath;

// Measured along the coast alone; the rest of a row is as its last measured place.
ShoreMap Harbour::shore() const
{
    constexpr int SIDE = 1024;
    constexpr double CELL = 32;  // m
    const PortData& d = port->data;
    if (d.land.empty()) return {};
    dvec2 middle = port->piers.empty() ? d.start.c : port->piers[0].c;
    ShoreMap map{.corner = dvec2(middle.x, -middle.y) - SIDE * CELL / 2, .size = SIDE * CELL};
    auto place = [&](int i, int j) {  // m east and north
        return dvec2(map.corner.x + (i + 0.5) * CELL, -map.corner.y - (j + 0.5) * CELL);
    };

    std::vector<float> away(SIDE * SIDE, 1e9f);
    for (const Polyline& land : d.land)
        for (size_t k = 0; k < land.size(); ++k) {
            dvec2 a = land[k], way = land[(k + 1) % land.size()] - a, b = a + way;
            auto cell = [&](double m) { return int(std::floor(m / CELL)); };
            double reach = ShoreMap::REACH;
            int i0 = cell(std::min(a.x, b.x) - reach - map.corner.x),
                i1 = cell(std::max(a.x, b.x) + reach - map.corner.x);
            int j0 = cell(-std::max(a.y, b.y) - reach - map.corner.y),
                j1 = cell(-std::min(a.y, b.y) + reach - map.corner.y);
            for (int j = std::max(j0, 0); j <= std::min(j1, SIDE - 1); ++j)
                for (int i = std::max(i0, 0); i <= std::min(i1, SIDE - 1); ++i) {
                    dvec2 r = place(i, j) - a;
                    double t = std::clamp(dot(r, way) / std::max(dot(way, way), 1e-9), 0.0, 1.0);
                    float& least = away[size_t(j * SIDE + i)];
                    least = std::min(least, float(length(r - way * t)));
                }
        }

    Image image(SIDE, SIDE, 1);
    for (int j = 0; j < SIDE; ++j) {
        bool land = port->is_land(place(0, j));
        for (int i = 0; i < SIDE; ++i) {
            float off = away[size_t(j * SIDE + i)];
            if (off < 1e8f) land = port->is_land(place(i, j));
            double inland = std::min(double(off) / ShoreMap::REACH, 1.0) * (land ? 1 : -1);
            *image.at(i, j) = uint8_t(127.5 + 127.5 * inland);
        }
    }
    map.inland = std::make_shared<Texture>(std::move(image));
    map.inland->color = map.inland->mipmaps = map.inland->repeat = false;
    return map;
}
