#pragma once
#include "base/sim_math.h"
#include <algorithm>
#include <vector>

struct Box {
    double west = 0, south = 0, east = 0, north = 0;

    bool holds(dvec2 m) const { return m.x >= west && m.x <= east && m.y >= south && m.y <= north; }
    Box grown(double by) const { return {west - by, south - by, east + by, north + by}; }
    void add(dvec2 m)
    {
        west = std::min(west, m.x), east = std::max(east, m.x);
        south = std::min(south, m.y), north = std::max(north, m.y);
    }
};

// The smallest box round some points.
template <class Points> Box box_of(const Points& points)
{
    Box box{1e30, 1e30, -1e30, -1e30};
    for (dvec2 p : points) box.add(p);
    return box;
}

// A value at each node of a square grid, row by row from the south-west.
struct Grid {
    int nx = 0, ny = 0;
    double x0 = 0, y0 = 0, cell = 1;
    std::vector<float> values;

    Grid() = default;
    Grid(const Box& box, double spacing)
        : nx(int((box.east - box.west) / spacing) + 1)
        , ny(int((box.north - box.south) / spacing) + 1)
        , x0(box.west)
        , y0(box.south)
        , cell(spacing)
        , values(size_t(nx) * ny)
    {
    }

    float& operator()(int i, int j) { return values[size_t(j) * nx + i]; }
    float operator()(int i, int j) const { return values[size_t(j) * nx + i]; }
    dvec2 node(int i, int j) const { return {x0 + i * cell, y0 + j * cell}; }
    Box box() const { return {x0, y0, x0 + (nx - 1) * cell, y0 + (ny - 1) * cell}; }

    // Between the four nodes round a point. Beyond the edge the edge goes on.
    double at(dvec2 m) const
    {
        double fx = std::clamp((m.x - x0) / cell, 0.0, nx - 1.001),
               fy = std::clamp((m.y - y0) / cell, 0.0, ny - 1.001);
        int i = int(fx), j = int(fy);
        const float* v = &values[size_t(j) * nx + i];
        double south = v[0] + (v[1] - v[0]) * (fx - i), north = v[nx] + (v[nx + 1] - v[nx]) * (fx - i);
        return south + (north - south) * (fy - j);
    }
};
