#include "scenes/shell/film.h"
#include "scenes/shell/shell_data.h"
#include "scenes/shell/tour/stops.h"
#include <fmt/format.h>

static Task open_film(Tour& t)
{
    co_await frames(12);  // the bridge's screens come up
    t.app.end_exercise();
    co_await next_frame();
    t.app.show_film();
    while (t.app.at() != Screen::replay) co_await next_frame();
}

// The first picture of each shot, its middle and its end.
static Task look_at(Tour& t, std::string name)
{
    Film& film = *t.app.desk.film;
    film.playing = false;
    for (double at : {0., 5., 8.9, 9., 12., 15.}) {
        film.at = at;
        co_await t.snap(fmt::format("{}_{:04.1f}", name, at), 1);
    }
}

Task stop_replay(Tour& t)
{
    for (auto [name, tod] : {std::pair("41_replay", TimeOfDay::day), {"41_replay_night", TimeOfDay::night}}) {
        ExerciseStart crossing;
        crossing.conditions.tod = tod;
        co_await t.start(crossing);
        t.sail(150);
        t.turn(40);
        while (!t.sim().watch.recorder.complete() && !t.sim().paused) t.sail(10);
        co_await open_film(t);
        co_await look_at(t, name);
        t.app.back();
        co_await t.snap(std::string(name) + "_left");
    }

    // Off her berth, going astern
    co_await t.start({.exercise = ShellData::index_of("m_berth"), .mode = Mode::mission});
    t.sim().order(TelegraphOrder{Telegraph::HALF_AST});
    t.sail(1500);
    co_await open_film(t);
    co_await look_at(t, "41_replay_astern");
    t.app.back();
}

Task stop_save_frames(Tour& t)
{
    co_await t.start({});
    t.sail(900);
    co_await open_film(t);
    t.app.save_film();
    co_await frames(3);
    co_await t.snap("41_replay_saving", 1);
    while (!t.app.idle()) co_await next_frame();
    co_await t.snap("41_replay_saved");
    t.app.back();
}
