#include "scenes/world/screen_schedule.h"

constexpr double AT_ONCE = -0.18;  // s: ahead of those that are merely due

void ScreenSchedule::in_view(Console id, bool seen)
{
    Turn& t = turns[id];
    if (seen && !t.active) t.due = AT_ONCE, t.fresh = true;
    t.active = seen;
}

void ScreenSchedule::repaint()
{
    for (Turn& t : turns.rows) t.due = AT_ONCE, t.fresh = true;
}

double ScreenSchedule::period_of(Console id) const
{
    switch (id) {
    case Console::radar:
        return period / 2;
    case Console::radar2:
    case Console::gmdss:
        return std::max(period, 0.15);
    case Console::ecdis:
        return std::max(period, 0.135);
    default:
        return period;
    }
}

// One that is late catches up by half a period at the most.
void ScreenSchedule::drawn(Console id)
{
    Turn& t = turns[id];
    const double p = period_of(id);
    t.due = t.fresh ? p : std::max(t.due + p, p / 2);
    t.fresh = false;
}

const std::vector<Console>& ScreenSchedule::next(double dt, bool conning_changed)
{
    Table<Console, double> rank;  // 0: not now
    for (const InstrumentPage& page : instrument_pages()) {
        Turn& t = turns[page.id];
        t.due = std::clamp(t.due, -0.7, 0.25) - dt;
        if (!t.active) continue;
        const bool rush = conning_changed && page.id == Console::conning;
        if (rush) t.due = std::min(t.due, 0.);
        if (t.due > 0) continue;
        rank[page.id] = 1e-9 - t.due + (t.fresh ? 0.3 : 0) + (rush ? 0.065 : 0)
            + (page.id == Console::radar ? 0.021 : 0);
    }
    chosen.clear();
    double room = INFINITY;
    for (int turn = 0; turn < 2; ++turn) {
        const InstrumentPage* best = nullptr;
        for (const InstrumentPage& page : instrument_pages())
            if (rank[page.id] > (best ? rank[best->id] : 0) && page.pixels(light) <= room) best = &page;
        if (!best) break;
        chosen.push_back(best->id);
        rank[best->id] = 0;
        room = BUDGET - best->pixels(light);
    }
    for (Console id : chosen) drawn(id);
    return chosen;
}
