#pragma once
#include "sim/port/port_data.h"
#include <cstdint>
#include <string_view>

// Depths at the nodes of a square grid, row by row from the south-west.
struct DepthGrid {
    int nx = 0, ny = 0;
    double x0 = 0, y0 = 0;     // the south-western node, m
    double cell = 250;         // between two nodes, m
    std::vector<uint16_t> dm;  // decimetres; 0 is dry

    double node(int i, int j) const { return dm[size_t(j) * nx + i] * 0.1; }

    // The four nodes round a point and its place between them, 0 to 1. Beyond the edge the edge goes on.
    struct Place {
        int i, j;
        double tx, ty;
    };
    Place place(dvec2 m) const;
    double depth(dvec2 m) const;
};

// Nothing, when the file holds fewer values than the grid has nodes.
std::optional<DepthGrid> read_grid(const DepthGridRef&, std::string_view bytes);
std::string grid_bytes(const DepthGrid&);
