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

    for (const char* id : {"m_anchor", "m_ph_subic"}) {
        co_await t.start({.exercise = ShellData::index_of(id)});
        t.sail(240);
        co_await t.snap(std::string("27_") + id, 20);
        t.app.hud->open(Hud::View::chart);
        co_await t.snap(std::string("27_") + id + "_chart", 20);
        t.app.hud->open(Hud::View::none);
    }
}
