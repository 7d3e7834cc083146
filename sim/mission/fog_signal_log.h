#pragma once
#include "sim/mission/scene.h"

// Whether a ship in fog keeps up her signal: one prolonged blast at least every two minutes while she makes
// way.
struct FogSignalLog {
    int blasts = 0;
    double last = 0;    // s, the last of them
    double way_t = 0;   // s making way
    double late_t = 0;  // of these, more than two minutes after a blast

    void step(const MissionScene& scene, double t, double dt);
    StatusLine line(const MissionScene& scene, double t) const;
    CheckRow row(int max) const;

private:
    double held = 0;  // s, the whistle
};
