// While the trainee reads, what he will probably need next is made ready in the background.
#include "engine/platform/facts.h"
#include "engine/render/renderer.h"
#include "scenes/shell/app.h"
#include "scenes/shell/screens/screens.h"
#include "scenes/world/shelf.h"
#include "sim/ship/vessels.h"

// Who will be there shows once the exercise has been loaded for a trial.
void App::want_ships(const ScenarioRecord& record, const Conditions& conditions, OwnShipChoice ship)
{
    Simulation trial(Vessels::own_ship(ship.type, ship.condition));
    if (trial.load(record, conditions).empty()) shelf->want(trial);
}

Task App::rest(double seconds)
{
    do co_await next_frame();
    while (quiet < seconds || background);
}

// What the exercise needs that he is being briefed on, then the ships that ports are full of.
Task App::build_ahead(Where reading)
{
    constexpr double EXERCISE_AFTER = 1.5, SHIPS_AFTER = 3, PAUSE = 2.5;  // s
    if (reading.screen == Screen::briefing) {
        co_await rest(EXERCISE_AFTER);
        const ScenarioRecord record = desk.exercises.at(reading.exercise);
        const auto port = record.port.empty() ? nullptr : load_port(engine.folders, record.port).port;
        want_ships(record, {.port = port}, desk.ship());
        while (shelf->prepare(port) | shelf->builds_ships()) co_await next_frame();

        const ViewQuality bridge = draw_plan(graphics.caps, graphics.quality(false), engine.view.size).view;
        const auto views = shelf->port(port);
        const Node* parts[] = {&world->scene.root, views ? &views->harbour.ground() : nullptr};
        for (const Node* n : parts)
            while (n && !engine.renderer->prepare(*n, world->scene, bridge)) co_await rest(EXERCISE_AFTER);
    }
    do {
        co_await rest(SHIPS_AFTER);
        quiet = SHIPS_AFTER - PAUSE;
    } while (shelf->prepare_next());
}

// With a machine that isn't spared.
bool App::may_build_ahead() const
{
    constexpr double ENOUGH_MEMORY = 3800;  // MB
    static const bool roomy = engine.phone || system_facts().memory.value_or(ENOUGH_MEMORY) >= ENOUGH_MEMORY;
    const ShellSettings& spare = graphics.in_force();
    return roomy && !playing && !spare.battery_saver && spare.quality != GraphicsLevel::low
        && !graphics.session.lean();
}
