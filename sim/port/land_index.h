#pragma once
#include "sim/port/port_data.h"
#include <cstdint>

// The edges of all land polygons, sorted into horizontal bands so that a question looks at few of them.
class LandIndex {
public:
    explicit LandIndex(const std::vector<Polyline>& land);

    // Whether a point lies inside any polygon.
    bool holds(dvec2 m) const;

private:
    struct Edge {
        dvec2 a, b;
        uint32_t polygon;
    };
    double y0 = 0, band = 1;
    std::vector<uint32_t> first;  // of each band in `edges`, and the end
    std::vector<Edge> edges;      // within a band polygon by polygon
};
