#pragma once
#include "scenes/kit/draw_plan.h"

// How long frames take, and what the resolution of the 3D picture makes of it.
class FramePace {
public:
    bool step(double dt);                    // s; true once a second
    double average = 0.016;                  // s
    double fit(Preset, double scale) const;  // the scale for the next second

private:
    double second = 0;
};
