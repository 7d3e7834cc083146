#pragma once
#include "apps/datamake/ports/relief.h"

// Fills in a port's towns: `blocks`, `trees`, `city_pts` and, where the source has none, `city`.
void build_towns(PortSource&, const Coast&, const Relief&, const Passing&);
