#pragma once
#include "apps/datamake/ports/relief.h"
#include "sim/port/ground.h"

// The land as triangles: small ones where ships come near, where the ground bends and where people build.
LandMesh make_land(const PortSource&, const Coast&, const Relief&, const Passing&);

// As sim/port/ground.h reads it back to these heights.
std::string land_bytes(const LandMesh&);
