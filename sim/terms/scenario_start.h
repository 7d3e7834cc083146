#pragma once
#include "base/sim_math.h"
#include <optional>
#include <string>

// Where a ship starts in a port: at `c`, or, when `rel_to` names a feature, `dist_nm` from it on the bearing
// `brg`.
struct ScenarioStart {
    dvec2 c{0};          // m, east and north of the port's origin
    std::string rel_to;  // "pbg", "spot:A4", "buoy:CA", "chan:1", "berth_app:1", "xy:3339,6400"
    double brg = 0;      // degrees true, from the feature to the start
    double dist_nm = 0;
    double hdg = 0;
    std::optional<double> kn;  // wanted; her service speed when absent
};
