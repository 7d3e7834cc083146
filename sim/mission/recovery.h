#pragma once
#include "sim/mission/scene.h"

// Back to the person in the water, slowly at the end. The emergency itself is marked by its own rows.
struct Recovery {
    std::optional<double> alarm_t;                         // s
    double min = std::numeric_limits<double>::infinity();  // m, the closest return
    double stw = 99;                                       // kn, then
    double lay = 0;                                        // degrees off the bow, where he was then
    std::optional<Vessel> ran;                             // as she was then, if she ran past him

    bool step(const MissionScene& scene, MissionLog& log);  // true when he is recovered
    void lines(const MissionScene& scene, std::vector<StatusLine>& out) const;
    std::vector<CheckRow> rows(const MissionScene& scene) const;
};
