#pragma once
#include "scenes/kit/draw_plan.h"
#include <array>

// How long frames take, and what the resolution of the 3D picture makes of it.
class FramePace {
public:
    bool step(double dt);                    // s; true once a second
    double average = 0.016;                  // s
    double slow() const;                     // s, in which 99 of 100 frames are done
    double fit(Preset, double scale) const;  // the scale for the next second

private:
    std::array<double, 240> held{};  // the latest
    size_t count = 0;
    double second = 0;
};
