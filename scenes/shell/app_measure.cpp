// How fast pictures come: what that makes of the graphics, the benchmark and the heat test.
#include "scenes/shell/app.h"
#include "scenes/shell/shell_data.h"
#include <fmt/format.h>

static ExerciseStart unwatched(OwnShipChoice ship)
{
    return {.exercise = ShellData::index_of(ShellData::TRAFFIC_ID), .ship = ship, .measured = true};
}

void App::keep_pace()
{
    // In fast time late frames are the simulation's: a smaller picture wouldn't help.
    const bool fast = playing && world->sim.speed > 1;
    if (graphics.frame(engine.frame.took, here.screen, live() && idle() && !fast && !world->benchmark.t))
        adjust_world();
    if (!graphics.news.empty()) {
        const std::string news = std::exchange(graphics.news, {});
        apply(false);
        toast(news, 7);
        if (only_test > 0) quit();
    }
    // The test outlasts the exercise: its ships pass, or run into one that nobody steers.
    if (graphics.heat.on && here.screen == Screen::play && idle() && (run_over || desk.sim->finished())) {
        run_over = false;
        graphics.unsettle();
        tasks.run(begin(ExerciseStart(desk.run)));
    }
}

void App::heat_test(double minutes)
{
    if (minutes <= 0) {
        graphics.end_heat_test();
        if (here.screen == Screen::settings) show({.screen = Screen::settings, .tests = true});
    } else if (idle() && !background && !graphics.heat.on) {
        tasks.run(run_heat_test(minutes));
    }
}

Task App::run_heat_test(double minutes)
{
    co_await begin(unwatched(desk.ship()));
    if (here.screen != Screen::play || background) {
        if (only_test > 0) quit();
        co_return;
    }
    graphics.start_heat_test(minutes);
    toast(fmt::format("Heat test started — {:.0f} min. Leave the app on this screen.", minutes), 4);
}

void App::benchmark()
{
    if (idle() && !background && !world->benchmark.t) tasks.run(run_benchmark());
}

// In the run under way, if there is one.
Task App::run_benchmark()
{
    graphics.end_heat_test();
    if (!playing) {
        co_await begin(unwatched(desk.ship()));
        desk.run.measured = false;  // he may sail on from there
    } else if (here.screen != Screen::play) {
        world->sim.paused.set(Pause::menu, false);
        stack.clear();
        show({.screen = Screen::play});
    }
    if (here.screen != Screen::play || background) co_return;
    world->sim.speed = 1;  // his ship sails on while the view goes round
    world->benchmark.start();
    set_cap();
    while (world->benchmark.t) co_await next_frame();
    set_cap();
    if (here.screen != Screen::play) co_return;  // it was left before its end
    graphics.benchmark = world->benchmark.result;
    pause();
    go({.screen = Screen::settings, .tests = true});
}

void App::stop_benchmark()
{
    if (!world->benchmark.t) return;
    Outlook view = world->outlook();
    world->benchmark.cancel(view);
    world->look(view);
}
