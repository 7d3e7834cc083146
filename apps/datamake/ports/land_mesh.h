#pragma once
#include "apps/datamake/ports/relief.h"
#include "sim/port/ground.h"

// The land as triangles: small ones where ships come near, where the ground bends and where people build.
// `sea` is the water on which ships sail.
LandMesh make_land(const PortSource&, const Coast&, const Relief&, const std::vector<Lane>& sea);

// As sim/port/ground.h reads it back to these heights.
std::string land_bytes(const LandMesh&);
