#pragma once
#include "sim/gear.h"
#include "sim/order.h"
#include "sim/sim_env.h"
#include "sim/wave_field.h"
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

// One exercise: everything that moves, and the clock it moves by.
struct Simulation {
    static constexpr double DT = 0.1;  // s

    explicit Simulation(Vessel own);

    std::vector<Vessel> ships;             // own ship first; not one is added while she sails
    std::shared_ptr<const Waters> waters;  // none: open sea
    double wind_speed = 0, wind_dir = 0;   // kn; where it comes from
    std::optional<WaveField> sea;          // none: flat calm
    Gear gear;                             // the own ship's anchor, tugs and lines
    ShellTrials trials;
    int64_t steps = 0;

    Vessel& own() { return ships.front(); }
    const Vessel& own() const { return ships.front(); }
    double time() const { return double(steps) / 10; }
    SimEnv env() const;

    std::string order(const Order&);  // the only way in, between steps. Empty, or why it can't be carried out
    void step();
};
