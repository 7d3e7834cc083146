#include "scenes/shell/boards/overlay_rules.h"

OverlayShows overlay_shows(const HudState& hud, const Desk& desk)
{
    constexpr double HIGH = 900;  // units: there the view stays free with all of them
    if (!desk.sim) return {};
    const Simulation& sim = *desk.sim;
    const bool view = hud.open != HudState::View::none, mission = sim.mission.has_value(),
               wanted = desk.settings.manoeuvre, high = !hud.phone && hud.view.y >= HIGH;
    OverlayShows s;
    s.card = wanted && !sim.emergency.active() && !view && !sim.paused.has(Pause::handover)
        && desk.run.mode != Mode::trials && !(mission && desk.mission_open);
    // Who berths by the card has the view free, and calls the others when he wants them.
    s.end = high || !(wanted && mission && !sim.mission->done);
    s.guide = high || !(view || (wanted && !sim.emergency.active()));
    return s;
}
