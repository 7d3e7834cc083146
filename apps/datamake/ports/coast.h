#pragma once
#include "apps/datamake/ports/field.h"
#include "apps/datamake/ports/harbour.h"
#include "apps/datamake/ports/lanes.h"

// The finished coast. Depths, heights, radar picture and land mesh are measured from it and from nothing
// else.
struct Coast {
    std::vector<Polyline> land;     // no two overlap; counter-clockwise
    std::vector<Polyline> ground;   // the same without the breakwaters
    std::vector<Polyline> natural;  // before anybody built on it: from here the sea bed slopes
    std::vector<Polyline> paved;    // quays, part of the ground
};

// How far the sea has worn the shore there, 0 to 1.
double coast_roughness(const PortSource&, dvec2 m);

Coast make_coast(const PortSource&, const std::vector<Lane>&, const std::optional<Terminal>&);
