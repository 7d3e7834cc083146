#pragma once
#include "sim/port/port_data.h"
#include <algorithm>

// Land as polygons, joined and cut in whole centimetres so that it comes out alike everywhere. What lies
// inside any polygon of a list counts; holes are filled.

std::vector<Polyline> joined(const std::vector<Polyline>& a, const std::vector<Polyline>& b = {});
std::vector<Polyline> without(const std::vector<Polyline>& land, const std::vector<Polyline>& water);
std::vector<Polyline> clipped(const std::vector<Polyline>& land, dvec2 south_west, dvec2 north_east);

double area(const Polyline&);  // m2, positive when counter-clockwise
bool inside(const Polyline&, dvec2);

// Leaves out what lies within tolerance(point) of the line without it (Douglas and Peucker).
template <class F> Polyline thin(const Polyline& polygon, F tolerance)
{
    std::vector<bool> kept(polygon.size());
    std::vector<std::pair<size_t, size_t>> parts{
        {0, polygon.size() / 2}, {polygon.size() / 2, polygon.size()}};
    kept[0] = kept[polygon.size() / 2] = true;
    while (!parts.empty()) {
        auto [from, to] = parts.back();
        parts.pop_back();
        dvec2 a = polygon[from], way = polygon[to % polygon.size()] - a;
        double len2 = glm::dot(way, way), worst = 1;
        size_t at = from;
        for (size_t i = from + 1; i < to; i++) {
            dvec2 r = polygon[i] - a;
            double t = len2 > 0 ? std::clamp(glm::dot(r, way) / len2, 0.0, 1.0) : 0;
            double off = glm::length(r - way * t) / tolerance(polygon[i]);
            if (off > worst) worst = off, at = i;
        }
        if (at == from) continue;
        kept[at] = true;
        parts.push_back({from, at}), parts.push_back({at, to});
    }
    Polyline line;
    for (size_t i = 0; i < polygon.size(); i++)
        if (kept[i]) line.push_back(polygon[i]);
    return line;
}
