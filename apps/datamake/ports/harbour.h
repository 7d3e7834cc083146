#pragma once
#include "apps/datamake/ports/grid.h"
#include "sim/port/port_data.h"

// What follows from a port's piers and scheme, so that nobody has to work it out by hand.

// Evenly along the side of a pier where its ships lie, clear of both ends.
std::vector<dvec2> crane_places(const Pier&, int count, int side);

// Tanks of radius r in rows: `across` of them side by side, `along` a heading.
std::vector<dvec2> tank_places(dvec2 middle, double hdg, double r, int along, int across);

// Behind the piers' roots a straight quay with flat ground for the yard; in front of it nothing but water.
struct Terminal {
    Polyline quay, basin;
    dvec2 along{0};  // unit vector, toward the heads
};
std::optional<Terminal> terminal(const PortData&);

// The scheme's lines, from its centre, its zone's half width and its lanes' width. They all run the way the
// centre line runs.
void lay_out(PortTss&);

// Lit pairs just outside a channel at its ends, its bends and every 1.5 nm at most; none where the piers'
// ships manoeuvre. Odd numbers to port of who comes in.
std::vector<PortBuoy> channel_pairs(const PortData&);
