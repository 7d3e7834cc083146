#include "sim/mission/recovery.h"
#include "base/text.h"
#include "sim/crew/lookout.h"
#include <fmt/format.h>

using fmt::format;
using Mark = StatusLine::Mark;

constexpr double REACH = 150, SLOW = 3;  // m, kn: alongside him
constexpr double CLOSE = 100;            // m, for all marks

// m until she is slow enough, with the engine half astern
static double runs_on(Vessel ship, SimEnv env)
{
    env.others = {};
    ship.telegraph = Telegraph::HALF_AST;
    double m = 0;
    for (double t = 0; t < 1200 && ship.stw >= SLOW; ++t) {
        ship.model->update(ship, env, 1);
        m += ship.stw * SimMath::KN;
    }
    return m;
}

bool Recovery::step(const MissionScene& scene, MissionLog& log)
{
    const Emergencies* e = scene.emergency;
    if (!e || !e->mob) return false;
    if (!alarm_t) alarm_t = log.t;
    if (log.t - *alarm_t < 180) return false;  // she must come back, not just linger
    const double d = distance(scene.pos(), e->mob->datum), kn = std::abs(scene.own.stw);
    // She is marked by how she came to him when he was saved: not by having run past him before, nor by
    // passing the place again on her way.
    const auto& saved = e->mob->recovered;
    if (saved == e->since() || (d < min && (!saved || kn <= std::max(stw, SLOW)))) {
        min = d, stw = kn, lay = SimMath::off_bow(scene.own.hdg, e->mob->datum - scene.pos());
        if (scene.own.stw >= SLOW)
            ran = scene.own;
        else
            ran.reset();
    }
    return saved.has_value();
}

void Recovery::lines(const MissionScene& scene, std::vector<StatusLine>& out) const
{
    if (!alarm_t) {
        out.push_back({"Keep a lookout…"});
        return;
    }
    const ManOverboard& m = *scene.emergency->mob;
    double d = distance(scene.pos(), m.datum);
    out.push_back({format("Datum {} m (≤ {:.0f})", int(d), CLOSE), int(d) <= CLOSE ? Mark::ok : Mark::todo});
    out.push_back(
        {format("Course {}° (reciprocal {}°)", three_figures(scene.own.hdg), three_figures(m.hdg0 + 180))});
    const double kn = std::abs(scene.own.stw);
    out.push_back(
        {format("Speed {} kn (stop near the person)", fixed(kn, 1)), kn < SLOW ? Mark::ok : Mark::todo});
}

std::vector<CheckRow> Recovery::rows(const MissionScene& scene) const
{
    const Emergencies* emergency = scene.emergency;
    if (!alarm_t || !emergency) return {{Check::mob, 100, 0, "Exercise ended before the alarm."}};
    std::vector<CheckRow> out = emergency->marks();
    const bool came = min < 900;  // m: who merely sails on was near him once too
    const double off = std::floor(min), kn = shown(stw, 1);
    out.push_back({Check::mob_return, 35, came ? share(35, 1 - (off - CLOSE) / 800) : 0,
        came ? format("Closest return to the person {:.0f} m (full marks within 100 m).{}", off,
            off > CLOSE ? format(" He lay {}.", Lookout::words(lay)) : "")
             : "Did not come back to the person."});
    // How fast she was half a mile off is of no use to him.
    const double near = 1 - (off - REACH) / 400;
    const std::string brake = ran
        ? format(" With HALF ASTERN she needs {:.0f} m more to be slow enough: begin that much sooner.",
            std::ceil(runs_on(*ran, scene.env) / 10) * 10)
        : "";
    out.push_back({Check::mob_speed, 20, share(20, std::min(near, 1 - (kn - 3) / 5)),
        near <= 0 ? "Never close to the person."
            : off > REACH
            ? format("Speed {:.1f} kn, {:.0f} m from the person (full marks at {:.0f} kn or less within "
                     "{:.0f} m).{}",
                kn, off, SLOW, REACH, brake)
            : format("Speed {:.1f} kn at the person (slow to stop near the person).{}", kn, brake)});
    return out;
}
