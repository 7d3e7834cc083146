#include "scenes/shell/boards/overlay_rules.h"

OverlayShows overlay_shows(const HudState& hud, const Desk& desk)
{
    if (hud.enlarged || !desk.sim) return {};
    const Simulation& sim = *desk.sim;
    const bool view = hud.open != HudState::View::none, emergency = sim.emergency.active(),
               focus = hud.focus && !emergency, mission = sim.mission.has_value(),
               done = mission && sim.mission->done, wanted = desk.settings.manoeuvre;
    OverlayShows s{.any = true};
    s.card = wanted && !emergency && !view && !sim.paused.has(Pause::handover)
        && desk.run.mode != Mode::trials && !(mission && desk.mission_open);
    // Who berths by the card has its room, and reads the list when he unfolds it.
    s.mission = !focus && !(wanted && view);
    s.summary = !s.card;
    s.end = !focus && !(wanted && mission && (view || (!done && !desk.mission_open)));
    s.guide = !view && !s.card;
    s.boards = !focus;
    return s;
}
