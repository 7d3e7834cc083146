#include "sim/ship/trials.h"
#include "base/text.h"
#include "sim/ship/vessel.h"
#include <fmt/format.h>

using namespace SimMath;

static void steer(Vessel& own, double rudder)
{
    own.helm_mode = HelmMode::hand;
    own.ordered_rudder = rudder;
}

static double swing(TrialKind kind)
{
    return kind == TrialKind::zigzag20 ? 20 : 10;
}

std::string_view ShellTrials::refusal(TrialKind kind, const Vessel& own)
{
    if (kind == TrialKind::coast && own.stw <= 5)
        return "Build up to more than 5 kn through water before STOP ENGINE.";
    if (kind == TrialKind::stop && own.stw <= 1) return "Build up to more than 1 kn ahead before CRASH STOP.";
    return {};
}

void ShellTrials::start(TrialKind which, Vessel& own, double time)
{
    *this = {};
    kind = which;
    running = true;
    t0 = time, p0 = last_pos = own.pos(), h0 = last_hdg = own.hdg;
    L = own.length_m;
    approach = stw = own.stw;
    switch (kind) {
    case TrialKind::turn_s:
        return steer(own, MMGModel::RUDDER_MAX);
    case TrialKind::turn_p:
        return steer(own, -MMGModel::RUDDER_MAX);
    case TrialKind::zigzag:
    case TrialKind::zigzag20:
        return steer(own, swing(kind));
    case TrialKind::stop:
        own.telegraph = Telegraph::FULL_AST;
        return steer(own, 0);
    case TrialKind::coast:
        own.telegraph = Telegraph::STOP;
        return steer(own, 0);
    case TrialKind::none:
        running = false;
    }
}

void ShellTrials::finish()
{
    running = false;
    done = true;
}

void ShellTrials::abort(Vessel& own)
{
    if (running) own.ordered_rudder = 0;
    running = false;
}

void ShellTrials::update(Vessel& own, double time)
{
    if (!running) return;
    const double t = time - t0, path_before = path, stw_before = stw;
    const dvec2 moved = (own.pos() - last_pos) * NM, off = (own.pos() - p0) * NM,
                ahead = vec_from_course(h0, 1);
    dpsi += ang_diff(last_hdg, own.hdg);
    path += glm::length(moved);
    last_hdg = own.hdg, last_pos = own.pos();
    stw = own.stw;
    const double along = glm::dot(off, ahead), across = glm::dot(off, right_of(ahead));

    switch (kind) {
    case TrialKind::turn_s:
    case TrialKind::turn_p:
        turning(own, t, along, across);
        break;
    case TrialKind::zigzag:
    case TrialKind::zigzag20:
        zigzagging(own, t);
        break;
    case TrialKind::coast:
        coasting(own, t, stw_before, path_before);
        break;
    case TrialKind::stop:
        if (stw > 0.1) break;
        res.track_reach = path, res.head_reach = along, res.lateral = across, res.time = t;
        own.telegraph = Telegraph::STOP;
        finish();
        break;
    case TrialKind::none:
        break;
    }
    res.elapsed = t;
}

void ShellTrials::turning(Vessel& own, double t, double along, double across)
{
    const double turned = std::abs(dpsi);
    if (turned >= 90 && !res.t90) res.advance = along, res.transfer = std::abs(across), res.t90 = t;
    if (turned >= 180 && !res.t180) res.tactical = std::abs(across), res.t180 = t;
    if (turned < 360) return;
    res.t360 = t, res.speed_end = own.stw;
    own.ordered_rudder = 0;
    finish();
}

void ShellTrials::zigzagging(Vessel& own, double t)
{
    const double angle = swing(kind);
    if (phase == 0 && dpsi >= angle) {
        res.t_exec2 = t, res.init_turn = path;
        own.ordered_rudder = -angle;
        phase = 1, peak = dpsi;
    } else if (phase == 1) {
        peak = std::max(peak, dpsi);
        if (dpsi > -angle) return;
        res.overshoot1 = peak - angle;
        own.ordered_rudder = angle;
        phase = 2, peak = dpsi;
    } else if (phase == 2) {
        peak = std::min(peak, dpsi);
        if (dpsi < 0) return;
        res.overshoot2 = -peak - angle, res.time = t;
        own.ordered_rudder = 0;
        finish();
    }
}

void ShellTrials::coasting(Vessel& own, double t, double before, double path_before)
{
    if (own.telegraph != Telegraph::STOP || own.helm_mode != HelmMode::hand
        || std::abs(own.ordered_rudder) > 0.01) {
        *this = {};
        interrupted = true;
        return;
    }
    if (stw > 5) return;
    const double part = std::clamp((before - 5) / std::max(before - stw, 1e-8), 0.0, 1.0);
    res.time = std::lerp(res.elapsed, t, part);
    res.track_reach = std::lerp(path_before, path, part);
    stw = 5;
    finish();
}

std::string ShellTrials::status() const
{
    if (running)
        return fmt::format("RUNNING · T+{} · heading change {:+}°", clock(res.elapsed), std::lround(dpsi));
    return done ? "COMPLETE" : "Steady the ship on a course, then choose a trial.";
}

// The criteria of IMO resolution MSC.137(76).
std::string ShellTrials::reference_text() const
{
    const double LV = L / std::max(approach * KN, 0.1);
    const auto limit = [&](double low, double high) {
        return fmt::format(
            "{:g}", std::round(std::clamp(std::lerp(low, high, (LV - 10) / 20), low, high) * 10) / 10);
    };
    switch (kind) {
    case TrialKind::none:
        return {};
    case TrialKind::turn_s:
    case TrialKind::turn_p:
        return "IMO MSC.137(76): advance ≤ 4.5 L, tactical diameter ≤ 5 L.";
    case TrialKind::coast:
        return "Midships · no reverse. Ends at 5 kn through water. Track includes current.";
    case TrialKind::stop:
        return "IMO MSC.137(76): track reach ≤ 15 L (the Administration may allow more for ships of large "
               "displacement, never over 20 L).";
    case TrialKind::zigzag20:
        return "IMO MSC.137(76): 1st overshoot ≤ 25°.";
    case TrialKind::zigzag:
        return fmt::format(
            "IMO MSC.137(76) at L/V = {:.0f} s: 1st overshoot ≤ {}°, 2nd ≤ {}°; initial turning: "
            "track to the first 10° ≤ 2.5 L.",
            LV, limit(10, 20), limit(25, 40));
    }
    return {};
}

std::vector<std::array<std::string, 2>> ShellTrials::rows(Units units) const
{
    using Value = std::optional<double>;
    const std::string pending = running ? "…" : "—";
    const auto show = [&](Value x, auto write) { return x ? write(*x) : pending; };
    const auto metres = [&](double d) { return fmt::format("{:.0f} m · {:.2f} L", d, d / L); };
    const auto degrees = [](double a) { return fmt::format("{:.1f}°", a); };
    const auto when = [](double t) { return clock(t); };
    const auto knots = [&](double kn) { return speed(kn, units); };
    const auto aside
        = [](double d) { return fmt::format("{:.0f} m {}", std::abs(d), d >= 0 ? "to stbd" : "to port"); };

    switch (kind) {
    case TrialKind::none:
        return {};
    case TrialKind::turn_s:
    case TrialKind::turn_p:
        return {
            {"ADVANCE (90°)", show(res.advance, metres)},
            {"TRANSFER (90°)", show(res.transfer, metres)},
            {"TACTICAL DIAMETER", show(res.tactical, metres)},
            {"TIME 90° / 180° / 360°",
                show(res.t90, when) + " / " + show(res.t180, when) + " / " + show(res.t360, when)},
            {"SPEED IN / OUT", knots(approach) + " / " + show(res.speed_end, knots)},
        };
    case TrialKind::coast: {
        const double track = res.track_reach.value_or(path);
        return {
            {"INITIAL STW", knots(approach)},
            {running ? "CURRENT STW" : "END STW", knots(stw)},
            {"TRACK", dist(track / NM, units)},
            {"SHIP LENGTHS", fmt::format("{:.2f} L", track / L)},
            {"TIME", clock(res.time.value_or(res.elapsed))},
        };
    }
    case TrialKind::stop:
        return {
            {"TRACK REACH", metres(res.track_reach.value_or(path))},
            {"HEAD REACH", show(res.head_reach, metres)},
            {"LATERAL DEVIATION", show(res.lateral, aside)},
            {"STOPPING TIME", clock(res.time.value_or(res.elapsed))},
            {"APPROACH SPEED", knots(approach)},
        };
    case TrialKind::zigzag:
    case TrialKind::zigzag20:
        return {
            {"1ST OVERSHOOT", show(res.overshoot1, degrees)},
            {"2ND OVERSHOOT", show(res.overshoot2, degrees)},
            {"TRACK TO FIRST 10°", show(res.init_turn, metres)},
            {"TIME TO 2ND EXECUTE", show(res.t_exec2, when)},
            {"APPROACH SPEED", knots(approach)},
        };
    }
    return {};
}
