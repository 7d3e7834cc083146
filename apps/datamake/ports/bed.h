#pragma once
#include "apps/datamake/ports/coast.h"
#include "sim/port/depth_grid.h"

// The depth at each node of one of the port's grids. Nodes on land are dry.
DepthGrid make_depths(const DepthGridRef&, const PortSource&, const Coast&, const std::vector<Lane>&,
    const std::optional<Terminal>&);
