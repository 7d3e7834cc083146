#include "sim/guide/alongside.h"

void Habit::saw(double took)
{
    constexpr double NEW = 0.3, MOST = 0.6;
    if (!Pace::saw(took)) return;
    took = std::clamp(took, 3., 75.);
    if (seen > 1) varies = std::lerp(varies, std::min(std::abs(took / usual - 1), MOST), 0.2);
    usual = std::lerp(usual, took, std::max(NEW, 1. / ++seen));
}

// Who read too late when she was to end was still looking for the key: that takes from reading it, however
// soon it was to be.
void Habit::saw_end(double lasts, double took)
{
    constexpr double IN_TIME = 2;  // s
    took = std::min(took, 75.);
    const double after = std::max(took - lasts, -40.);
    if (after > late + strays + IN_TIME) {
        finds = std::lerp(finds, took, std::max(0.5, 1. / ++found));
        return;
    }
    finds = std::min(finds, std::max(took, 0.));
    const double now = std::max(0.2, 1. / ++ends);
    strays = std::lerp(strays, std::abs(after - late), now);
    late = std::lerp(late, after, now);
}

SoftLanding::Hands Habit::takes() const
{
    const double off = 1.5 * std::max(varies, 0.1);
    return {{{usual * (1 - off), finds * (1 - off), late - strays},
        {usual * (1 + off), finds * (1 + off), late + strays}}};
}
