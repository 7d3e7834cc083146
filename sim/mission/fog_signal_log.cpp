#include "sim/mission/fog_signal_log.h"
#include "base/text.h"
#include <fmt/format.h>

constexpr double INTERVAL = 120;  // s
constexpr double PROLONGED = 4;

void FogSignalLog::step(const MissionScene& scene, double t, double dt)
{
    held = scene.whistle_held ? held + dt : 0;
    if (scene.fog_auto || held >= PROLONGED) {
        if (!blasts || t - last > 1) blasts++;
        last = t;
    }
    if (scene.own.stw <= 0.5) return;
    way_t += dt;
    if (t - last > INTERVAL) late_t += dt;
}

StatusLine FogSignalLog::line(const MissionScene& scene, double t) const
{
    using enum StatusLine::Mark;
    std::string text = scene.fog_auto ? "automatic · every 110 s"
        : blasts                      ? fmt::format("last blast {} s ago (≤ 120)", int(t - last))
                                      : "not yet sounded";
    return {"Fog signal " + text, t - last > INTERVAL ? bad : blasts ? ok : todo};
}

CheckRow FogSignalLog::row(int max) const
{
    if (!blasts && way_t <= 0) return {"Rule 35", max, 0, "No fog signal sounded."};
    if (!blasts)
        return {"Rule 35", max, 0,
            fmt::format("No fog signal while making way for {}. Rule 35(a): one prolonged blast at intervals "
                        "of not more than "
                        "2 minutes (FOG SIG).",
                clock(way_t))};
    if (late_t <= 0)
        return {"Rule 35", max, max,
            "Fog signal kept up: one prolonged blast at intervals of not more than 2 minutes while making "
            "way."};
    return {"Rule 35", max, share(max, 1 - late_t / std::max(way_t, 1.0)),
        fmt::format(
            "Fog signal not kept up: {} of {} making way with no prolonged blast in the previous 2 minutes.",
            clock(late_t), clock(way_t))};
}
