#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"

// The guide's card as a run goes on, alone and below a mission's board.
Task stop_guide(Tour& t)
{
    co_await t.start({.exercise = ShellData::index_of("crossing_giveway")});
    t.sail(50);
    co_await t.snap("26_step", 20);
    t.turn(-20);
    t.sail(60);
    co_await t.snap("26_warning", 20);
    t.turn(65);
    t.sail(900);
    co_await t.snap("26_past", 20);
    t.turn(-45);
    t.sail(300);
    co_await t.snap("26_done", 70);

    // Its plan on the sea and on the chart
    Hud& hud = *t.app.hud;
    for (const char* id : {"m_pilot", "m_anchor", "m_berth", "m_ph_subic"}) {
        co_await t.start({.exercise = ShellData::index_of(id), .mode = Mode::mission});
        t.sail(240);
        const std::string name = std::string("27_") + id;
        co_await t.snap(name, 20);
        hud.open(Hud::View::chart);
        co_await t.snap(name + "_chart", 20);
        hud.open(Hud::View::none);
        const ClearView above(t, from_orbit(900, 35, 0));
        co_await t.snap(name + "_sea", 12);
    }
}

// Every step of the first watch, and its end.
Task stop_tutorial(Tour& t)
{
    co_await t.start({.exercise = ShellData::index_of("crossing_giveway"), .tutorial = true});
    Hud& hud = *t.app.hud;
    const std::function<void()> steps[] = {
        [&] { t.turn(6); },
        [&] { t.sim().order(TelegraphOrder{Telegraph::HALF}); },
        [&] { hud.open(Hud::View::radar); },
        [&] { hud.radar_keys.set_range(hud.displays.radars[0].range_idx + 1); },
        [&] { t.sail(5), t.sim().order(AcquireOrder{"A"}); },
        [&] { t.turn(40); },
    };
    for (int i = 0; i < 6; ++i) {
        co_await t.snap("31_watch_" + std::to_string(i + 1), 30);
        steps[i]();
    }
    co_await t.snap("32_watch_done", 30);
}
