#include "sim/mission/fog_signal_log.h"
#include "base/text.h"
#include <fmt/format.h>

constexpr double INTERVAL = 120;  // s

void FogSignalLog::step(const MissionScene& scene, double dt)
{
    const double now = scene.env.time;
    const SoundSignals& whistle = *scene.whistle;
    if (now >= next) {
        next = now + 1;
        calls = whistle.fog_calls(now);
        last = last_right(calls);
    }
    // At anchor, where the bell is rung, she may swing in the stream.
    if (!scene.own.making_way || at_rest(scene.gear.held(scene.own, scene.own.aground_now))) return;
    way_t += dt;
    const bool held = whistle.held_since >= 0;  // counts once it is let go
    if (now - last.value_or(0) > INTERVAL && !held) late_t += dt;
}

StatusLine FogSignalLog::line(const MissionScene& scene) const
{
    using enum StatusLine::Mark;
    const double silent = scene.env.time - last.value_or(0);
    std::string text = scene.fog_auto ? "automatic · every 110 s"
        : last                        ? fmt::format("last blast {} s ago (≤ 120)", int(silent))
                                      : "not yet sounded";
    return {"Fog signal " + text, silent > INTERVAL ? bad : last ? ok : todo};
}

CheckRow FogSignalLog::row(int max) const
{
    if (!last && way_t <= 0) return {Check::rule_35, max, 0, "No fog signal sounded."};
    if (!last)
        return {Check::rule_35, max, 0,
            fmt::format("No fog signal while making way for {}. Rule 35(a): one prolonged blast at intervals "
                        "of not more than 2 minutes (FOG SIG).",
                clock(way_t))
                + misleading(calls)};
    if (late_t <= 0)
        return {Check::rule_35, max, max,
            "Fog signal kept up: one prolonged blast at intervals of not more than 2 minutes while making "
            "way."
                + misleading(calls)};
    return {Check::rule_35, max, share(max, 1 - late_t / std::max(way_t, 1.0)),
        fmt::format(
            "Fog signal not kept up: {} of {} making way with no prolonged blast in the previous 2 minutes.",
            clock(late_t), clock(way_t))
            + misleading(calls)};
}
