#include "scenes/world/frame_pace.h"
#include <algorithm>

bool FramePace::step(double dt)
{
    average += 0.05 * (dt - average);
    second += dt;
    if (second < 1) return false;
    second = 0;
    return true;
}

double FramePace::fit(Preset preset, double scale) const
{
    constexpr double STEP = 0.05;
    if (preset == Preset::high) return scale;
    const auto [least, most] = preset == Preset::low ? std::pair(0.55, 0.7) : std::pair(0.8, 1.0);
    if (average > 1 / 28.0 && scale > least) return std::max(scale - STEP, least);
    if (average < 1 / 45.0 && scale < most) return std::min(scale + STEP, most);
    return scale;
}
