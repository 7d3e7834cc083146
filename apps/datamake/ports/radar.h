#pragma once
#include "apps/datamake/ports/relief.h"

// ports/<id>.radar: what the radar of a ship at sea gets back from the land, 50 m a cell.
std::string make_radar(const PortSource&, const Coast&, const Relief&);

// ports/<id>.radar2: the harbour alone, 12.5 m a cell, for the short ranges.
std::string make_harbour_radar(const PortSource&, const Coast&, const Relief&);
