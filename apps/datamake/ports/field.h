#pragma once
#include "apps/datamake/ports/grid.h"
#include "sim/port/port_data.h"

// The distance to a coast in metres: positive over water, negative on land.
using Field = Grid;

// Edges that run along `cut`, where the land was cut off, are no coast. The polygons don't overlap.
Field distance_field(const std::vector<Polyline>& land, const Box& area, double cell, const Box& cut);

// Three box filters, each over about `width`: corners go.
void smooth(Field&, double width);

// The distance from a point to a line's nearest point, and where along the line that is, in points.
struct Nearest {
    double d = 1e30;
    double at = 0;  // 2.5: half way from the third to the fourth point
};
Nearest nearest_on(const Polyline& line, dvec2 m, bool closed = false);

// The lines at which a field has this value. What closes ends where it began; higher values lie to the left.
std::vector<Polyline> lines_at(const Grid&, double value);
