#include "sim/guide/alongside.h"

void Habit::saw(double took)
{
    constexpr double NEW = 0.3, MOST = 0.6;
    if (!Pace::saw(took)) return;
    took = std::clamp(took, 3., 75.);
    if (seen > 1) varies = std::lerp(varies, std::min(std::abs(took / usual - 1), MOST), 0.2);
    usual = std::lerp(usual, took, std::max(NEW, 1. / ++seen));
}

void Habit::saw_end(double after)
{
    after = std::clamp(after, -40., 75.);
    const double now = std::max(0.2, 1. / ++ends);
    strays = std::lerp(strays, std::abs(after - late), now);
    late = std::lerp(late, after, now);
}

SoftLanding::Hands Habit::takes() const
{
    const double off = 1.5 * std::max(varies, 0.1);
    return {{{usual * (1 - off), late - strays}, {usual * (1 + off), late + strays}}};
}
