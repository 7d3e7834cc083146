#include "sim/guide/alongside.h"

static constexpr double IN_TIME = 2;  // s

void Habit::saw(double took)
{
    constexpr double NEW = 0.3, MOST = 0.6;
    if (!Pace::saw(took)) return;
    took = std::clamp(took, 3., 75.);
    if (seen > 1) varies = std::lerp(varies, std::min(std::abs(took / usual - 1), MOST), 0.2);
    usual = std::lerp(usual, took, std::max(NEW, 1. / ++seen));
}

// Twice well before the time: "in 20 s" means nothing to him.
void Habit::saw_early(double told, double took)
{
    const double by = told - took;
    if (by > std::min(6., told / 2 + 1))
        ++early;
    else if (by < 2)
        early = 0;
    if (hasty || early < 2) return;
    hasty = true;
    late = 0, strays = 3, ends = 1;  // told later, he is no longer early
}

// Who waited for the time may have found the key long before.
void Habit::saw_start(double told, double took)
{
    saw_early(told, took);
    if (told == 0 || std::abs(took - told - late) > strays + IN_TIME) saw(took);
}

// Who read too late when she was to end was still looking for the key: that takes from reading it, however
// soon it was to be.
void Habit::saw_end(double lasts, double took)
{
    saw_early(lasts, took);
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
    constexpr double NEVER = 4;  // s nearer to the time than that, however well he has kept to it
    const double off = std::max(strays, NEVER), starts = notice() + late;
    return {{{std::max(starts - off, READS), finds * (1 - spread()), late - off},
        {std::max(starts + off, READS), finds * (1 + spread()), late + off}}};
}
