#pragma once
#include "apps/datamake/ports/relief.h"

// ports/<id>.radar: what the radar of a ship at sea gets back from the land, 50 m a cell.
std::string make_radar(const PortSource&, const Coast&, const Relief&);
