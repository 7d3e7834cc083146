#pragma once
#include "sim/ship/vessels.h"
#include "sim/simulation.h"

// An own ship in steady running, heading north from the origin.
inline Simulation under_way(
    ShipType type, Condition condition = Condition::loaded, Telegraph order = Telegraph::NAV)
{
    const HullRecord h = Vessels::hull(type, condition);
    const auto model = std::make_shared<MMGModel>(h, h.kn);
    return Simulation(Vessel("OWN", model, 0, model->speed(order), order));
}

inline void sail(Simulation& sim, double seconds)
{
    for (int i = 0; i < std::lround(seconds * 10); ++i) sim.step();
}
