#include "sim/mission/load_programme.h"
#include <fmt/format.h>

static bool closing_within(const Vessel& own, const Contacts& others, double nm)
{
    return std::ranges::any_of(others, [&](const Contact& ship) {
        dvec2 rel = ship.pos - own.pos(), v = ship.vel - own.vel();
        return ship.moves() && std::hypot(rel.x, rel.y) < nm && rel.x * v.x + rel.y * v.y < 0;
    });
}

// Why the engine may have to follow the telegraph at once; nothing: it needn't
static std::string reason(const MissionScene& scene, bool mob)
{
    constexpr double gale = 34;  // kn
    const Emergencies* e = scene.emergency;
    if (mob) return "man overboard";
    if (e && e->active() && !e->fixed) return "an emergency on board";
    if (closing_within(scene.own, scene.others, 2)) return "collision avoidance";
    return scene.env.wind_speed >= gale ? "heavy weather" : "";
}

void LoadProgramme::step(const MissionScene& scene, MissionLog& log, bool mob)
{
    bool was = on;
    on = scene.own.engine.programme_cancelled;
    if (!on || was) return;
    cancels.push_back({log.t, reason(scene, mob)});
    log.say("Engine room",
        "Load programme cancelled — the engine follows the telegraph at the manoeuvring rate.");
}

std::string LoadProgramme::note() const
{
    std::string text;
    for (const Cancel& c : cancels) {
        int s = int(c.t);
        text += fmt::format("{}Load programme cancelled at {:02}:{:02} (exercise time)",
            text.empty() ? "" : " ", s / 3600, s / 60 % 60);
        text += c.reason.empty()
            ? ". Keep the engine on its load programme unless there is an emergency: it spares the liners, "
              "pistons and turbocharger the thermal shock."
            : fmt::format(" — justified: {}.", c.reason);
    }
    return text;
}
