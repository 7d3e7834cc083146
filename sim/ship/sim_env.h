#pragma once
#include "sim/sea/waters.h"
#include "sim/ship/vessel.h"
#include <span>

// What every ship's step reads of the world.
struct SimEnv {
    double time = 0;                      // s since the exercise began
    double wind_speed = 0, wind_dir = 0;  // kn; where it comes from
    const Waters* waters = nullptr;       // none: open sea
    std::span<const Vessel> others;       // every ship, own ship first

    double depth(dvec2 nm) const { return waters ? waters->depth(nm) : Waters::OPEN_SEA; }
};
