#pragma once
#include "base/sim_math.h"
#include "sim/terms/power.h"
#include "sim/terms/ship_type.h"
#include <vector>

// A ship as she is drawn.
struct ShipPose {
    dvec2 pos{};                            // nm
    double hdg = 0;                         // degrees true
    dvec2 vel{};                            // kn over the ground
    double stw = 0, sway = 0;               // kn through the water
    double rot = 0;                         // degrees/s
    double heave = 0, pitch = 0, roll = 0;  // m up, rad bow up, rad to starboard
    double rudder = 0, rpm = 0;             // degrees, rev/min
    dvec2 tow{};                            // nm, the middle of the barge she tows
    double tow_hdg = 0;                     // degrees true
};

// What the scene draws of the ships at one time, own ship first. A replay makes it from a recorded track and
// never touches the simulation.
struct Moment {
    double time = 0;  // s
    std::vector<ShipPose> ships;
    std::vector<dvec2> wake;                  // where the own ship's stern has been, as WakeHistory has it
    NavStatus signals = NavStatus::underway;  // what her lights, shapes and whistle say
    bool making_way = true;
    Power power = Power::main;  // that lights her
    dvec2 drift{0, 0};          // m east and south: how far a film carries the water along with her
};
