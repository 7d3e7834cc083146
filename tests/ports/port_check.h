#pragma once
#include "sim/simulation.h"
#include <fmt/format.h>

// What the tests of the six ports measure with.

const std::vector<std::shared_ptr<const PortWorld>>& made_ports();

using Faults = std::vector<std::string>;

inline std::string place(dvec2 m)
{
    return fmt::format("({:.0f}, {:.0f})", m.x, m.y);
}

// An exercise in the port where it takes place. Empty, or why it can't begin.
std::string load(Simulation&, const ScenarioRecord&);

// Points along a line, at most `step` m apart, its corners included.
std::vector<dvec2> points_along(const Polyline&, double step);

double coast_distance(const PortWorld&, dvec2 m);
double line_distance(const Polyline&, dvec2 m);

// Whether all points of a circle are land, or all are water.
bool all_round(const PortWorld&, dvec2 m, double r, bool land);
