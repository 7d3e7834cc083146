#include "scenes/kit/shell_perf.h"
#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr double LATE = 1.55, HOT = 1.18, COOL = 1.06;  // budgets
constexpr double STALL = 0.5;                           // s: no frame, but a pause of something else
constexpr double WAIT_MIN = 20, WAIT_MAX = 600;         // s
constexpr double RELAPSE = 30;                          // s
constexpr int CALM = 120;                               // s

}

void ShellPerf::reset(double fps, double period)
{
    level = 0, up_wait = WAIT_MIN;
    set_target(fps, period);
}

void ShellPerf::set_target(double fps, double period)
{
    budget = std::max(1 / std::max(fps, 1.), period);
    late = LATE * budget;
    // Frames that aren't a whole number of the screen's pictures long come now a picture sooner, now one
    // later.
    if (period > 0) late = std::max(late, 1.1 * period * std::ceil(budget / period - 0.05));
    clear_window();
}

void ShellPerf::clear_window()
{
    now = {}, run = {};
}

int ShellPerf::feed(double dt)
{
    if (!std::isfinite(dt) || dt <= 0) return 0;
    since_down += dt, since_up += dt;
    run.stalls = dt < STALL ? 0 : run.stalls + 1;
    if (run.stalls == 4) {
        clear_window();
        return step_down();
    }
    now.time += dt, ++now.frames;
    if (dt > STALL)
        now.stalled = true;
    else if (dt >= late)
        ++now.late, now.late_time += dt;
    return now.time < 1 ? 0 : judge(std::exchange(now, {}));
}

int ShellPerf::judge(const Second& s)
{
    if (s.stalled) {
        run = {.stalls = run.stalls};
        return 0;
    }
    auto too_many = [&](double share) { return s.late >= std::max(3., std::ceil(share * s.frames)); };
    const bool irregular = too_many(0.1), severe = too_many(0.5) && s.time / s.frames >= late;
    run.irregular = irregular ? run.irregular + 1 : 0;
    run.severe = severe ? run.severe + 1 : 0;

    // One long frame, for something that came into view, tells nothing of the others.
    const bool all = irregular || s.late == s.frames;
    const double usual = all ? s.time / s.frames : (s.time - s.late_time) / (s.frames - s.late);
    if (irregular || usual > HOT * budget) {
        ++run.hot, run.cool = 0;
        return run.hot >= 4 || run.irregular >= 3 || run.severe >= 2 ? step_down() : 0;
    }
    run.hot = 0;
    const bool cool = usual <= COOL * budget && render_ms < 0.72 * 1000 * budget;
    run.cool = cool ? run.cool + 1 : 0;
    return cool ? step_up() : 0;
}

int ShellPerf::step_down()
{
    if (level == MAX_LEVEL || since_down < min_gap) return 0;
    run.hot = run.irregular = run.severe = 0;
    since_down = 0, ++level, ++steps_down;
    if (std::exchange(since_up, 1e9) < RELAPSE + up_wait) up_wait = std::min(2 * up_wait, WAIT_MAX);
    return -1;
}

int ShellPerf::step_up()
{
    // A level that has held so long is forgiven its relapses, one after the other.
    if (since_up < since_down && run.cool % CALM == 0) up_wait = std::max(up_wait / 2, WAIT_MIN);
    if (level == 0 || run.cool < up_wait) return 0;
    run.cool = 0, since_up = 0, --level;
    return 1;
}
