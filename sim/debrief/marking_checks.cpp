// The checks of an encounter: `Marker::checks` has a line for each kind of exercise.
#include "base/text.h"
#include "sim/debrief/marker.h"
#include <algorithm>
#include <fmt/format.h>

using enum Check;

static constexpr auto BOLDLY = "make it at least 30° so it is readily apparent.",
                      PASS_HER = ": keep your speed, alter course early and pass her well clear.";

Rows Marker::checks() const
{
    using enum Encounter;
    switch (run.score_as) {
    case crossing_giveway:
        return {give_way(15), apparent(15), clear_of_crossing(15), r34.row(whistle.signals())};
    case headon:
        return {meet(30), early(rule_8a, 10), port_to_port(5), r34.row(whistle.signals())};
    case crossing_standon:
        return {stand_on(25),
            starboard(rule_17c, 20, false, "Do not alter to port for a vessel on your own port side."),
            r34.row(whistle.signals())};
    case overtaking:
        return {early(rule_13_8a, 15), clear_of_slower(30), r34.row(whistle.signals())};
    case fog:  // no vessel is in sight of another: Rule 34 doesn't apply
        return {safe_speed(15),
            starboard(
                rule_19d_turn, 20, false, "Avoid an alteration to port for a vessel forward of the beam."),
            in_fog(10), fog_signal(5)};
    case traffic:
        return {give_way(10),
            starboard(rule_14_15, 20, true,
                "With a crossing vessel to starboard and a meeting vessel ahead, the alteration is to "
                "starboard."),
            apparent(15), r34.row(whistle.signals())};
    case none:
        break;
    }
    return {early(rule_8a, 20), apparent(25), r34.row(whistle.signals())};
}

// None: she kept out of her way. `bow`: nm ahead of her that are too near to cross
std::optional<CheckRow> Marker::in_her_way(
    Check check, int max, const TargetTally& v, double bow, const char* ahead, const char* near) const
{
    const bool crossed = v.crossed_at.value_or(NEVER) < bow;
    if (nearest.left_to_her() && kept_clear() < 1)
        return CheckRow{check, max, crossed ? 0 : int(max * kept_clear()),
            fmt::format("Vessel {} had to act herself: had she stood on, she would have passed only {} off.",
                nearest.id, nm(worst, 2))};
    if (crossed)
        return CheckRow{check, max, 0, fmt::format(fmt::runtime(ahead), v.id, nm(*v.crossed_at), nm(bow))};
    if (kept_clear() >= 1) return {};
    return CheckRow{check, max, int(max * kept_clear()),
        v.min > worst ? fmt::format("Vessel {} passed only {} off.", nearest.id, nm(worst, 2))
                      : fmt::format(fmt::runtime(near), nm(worst, 2))};
}

CheckRow Marker::give_way(int max) const
{
    const bool turned_first = crossing.dealing.wavered;  // to starboard, early or late
    if (!act || !crossing.wrong_way() || turned_first) return early(rule_16, max);
    return {rule_16_port, max, 0, "Altered to port, which leads ahead of a vessel on the starboard side."};
}

CheckRow Marker::early(Check check, int max) const
{
    if (!act)
        return {check, max, 0,
            conduct.first_action() ? "Came off sea speed, but took no avoiding action."
                                   : "No avoiding action was taken."};
    const auto [full, half] = due();
    const Deed& done = counts();
    const Deed::Range* she = off(done);
    if (!she) return {check, max, 0, "Action only after the vessel was already past."};
    const double range = she->nm;
    const auto lead
        = fmt::format("First {}action at T+{}, {} from {}", &done == conduct.first_action() ? "" : "clear ",
            clock(done.t), nm(range), run.tg.size() > 1 ? "vessel " + she->id : "the nearest closing vessel");
    // As written: nobody acts at 3.0 nm and is told to act before 3.0.
    const auto by = [&](double least) { return range >= least || nm(range) == nm(least); };
    if (by(full)) return {check, max, max, lead + " — in ample time."};
    if (by(half)) return {check, max, max / 2, lead + " — late; act before " + nm(full) + "."};
    return {check, max, 0, lead + " — too late; act before " + nm(full) + "."};
}

// On a radar, too, a small alteration isn't seen. Made sooner, it may only bring them nearer.
CheckRow Marker::in_fog(int max) const
{
    CheckRow row = early(rule_19d, max);
    const CheckRow seen = apparent(max);
    if (seen.pts > 0) return row;
    if (row.pts > max / 2) return {seen.check, max, max / 2, row.text + ' ' + seen.text};
    row.text += " Alter course to starboard by 30° or more" + (act ? "." : " before " + nm(due().full) + '.');
    return row;
}

CheckRow Marker::apparent(int max) const
{
    const auto degrees = std::lround(conduct.boldest);  // as shown
    if (degrees >= 30)
        return {rule_8b, max, max, fmt::format("Largest alteration {}° — readily apparent.", degrees)};
    if (slowed()) return {rule_8b, max, max, "Speed more than halved — readily apparent."};
    if (degrees >= 20)
        return {rule_8b, max, max / 2, fmt::format("Largest alteration {}° — {}", degrees, BOLDLY)};
    if (!act) return {rule_8b, max, 0, "No alteration of course or speed."};
    if (std::ranges::none_of(conduct.actions, &Deed::slower))
        return {rule_8b, max, 0,
            !degrees
                ? "No alteration of course while a vessel was closing."
                : fmt::format(
                    "Largest alteration only {}° — small alterations are not readily apparent.", degrees)};
    const std::string kn = fmt::format("{:.1f} kn at first, and never under {:.1f} kn while a vessel closed",
        run.init_stw, std::min(conduct.slowest, run.init_stw));
    // With the telegraph at STOP the engine can do no more.
    const bool stopped = std::ranges::any_of(
        conduct.actions, [](const Deed& a) { return a.slower() && a.to >= Telegraph::STOP; });
    const char* why = stopped ? "she loses her way slowly, so alter course instead."
        : degrees             ? "a small change of course or speed is not readily apparent."
                              : "a small change of speed is not readily apparent.";
    return {rule_8b, max, 0,
        degrees ? fmt::format("Largest alteration only {}°, and speed not halved: {} — {}", degrees, kn, why)
                : fmt::format("Speed not halved: {} — {}", kn, why)};
}

CheckRow Marker::clear_of_crossing(int max) const
{
    if (const auto wrong
        = in_her_way(rule_15, max, crossing, NEVER, "Crossed ahead of vessel {}, {} from her bow.",
            "Did not keep out of her way: she passed only {} off."))
        return *wrong;
    if (crossing.wrong_way())
        return {rule_15, max, 0,
            "Kept clear of her, but by an alteration to port with her on the starboard bow."};
    if (wrong_at_first(rule_15))
        return {rule_15, max, max / 2, "Kept out of her way, but altered course to port first."};
    return {rule_15, max, max, "Kept out of her way and did not cross ahead of her."};
}

CheckRow Marker::clear_of_slower(int max) const
{
    if (const auto wrong = in_her_way(rule_13, max, whom(Duty::overtake), 1,
            "Cut across her bow {1} ahead of her before being finally past and clear. Full marks from {2}.",
            "Did not keep out of her way: passed only {} off her."))
        return *wrong;
    const bool on_her_way = turn && std::ranges::none_of(conduct.actions, &Deed::slower);
    if (!run.complete())
        return {rule_13, max, max,
            std::string("Kept out of her way, but hasn't passed her") + (on_her_way ? "." : PASS_HER)};
    if (whom(Duty::overtake).behind)
        return {
            rule_13, max, max, "Kept out of her way until past and clear, without cutting across her bow."};
    // Who turns away and goes back where she came from hasn't passed her either.
    const double onward = turn && conduct.slowest > run.init_stw / 2 ? slide(run.round, 110, 80) : 0;
    if (onward >= 1) return {rule_13, max, max, "Kept out of her way by a wide berth."};
    return {rule_13, max, int(max * (1 + onward) / 2),
        std::string("Kept out of her way, but fell back instead of passing her") + PASS_HER};
}

CheckRow Marker::starboard(Check check, int max, bool required, const std::string& advice) const
{
    if (wrong_way(check))
        return {check, max, int(max * small_port(check)),
            (most(-1) >= Deed::RIGHT_ROUND ? "Turned right round to port. "
                                           : fmt::format("Altered course to port by {:.0f}°. ", most(-1)))
                + advice};
    if (wrong_at_first(check))
        return {check, max, max / 2, "Altered course to port first, and only then to starboard. " + advice};
    if (most(1) > Deed::CLEAR) return {check, max, max, "Altered course to starboard."};
    const bool port = most(-1) > Deed::CLEAR, late = turn && !port;
    if (required) {
        const double little = most(1) >= Conduct::ALTERED ? most(1) : late ? 0 : altered();
        return {check, max, int(max * slide(most(1), Conduct::ALTERED, Deed::CLEAR)),
            (little > 0    ? fmt::format("Altered course by only {:.0f}°. ", little)
                    : late ? "Altered course only after the vessel was already past. "
                           : "No alteration of course. ")
                + advice};
    }
    const bool closed = late && off(*turn);
    return {check, max, max,
        port || (closed && turn->turned < 0)   ? "Altered to port with no vessel closing forward of the beam."
            : closed                           ? "Altered course to starboard."
            : late                             ? "Altered course only after the vessels were past."
            : altered() > 0 && run.max_alt < 0 ? "No marked alteration of course to port."
                                               : "No alteration of course to port."};
}

CheckRow Marker::meet(int max) const
{
    const CheckRow row = starboard(rule_14, max, true, "Each vessel shall alter course to starboard.");
    if (wrong_at_first(rule_14)) return row;
    const auto degrees = std::lround(conduct.boldest);
    const bool little = most(1) >= Conduct::ALTERED && degrees < PLAIN && !wrong_way(rule_14);
    return {rule_14, max, std::min(row.pts, int(max * double(degrees) / PLAIN)),
        little ? fmt::format("Altered course to starboard, but by only {}° at one go — {}", degrees, BOLDLY)
               : row.text};
}

CheckRow Marker::port_to_port(int max) const
{
    if (whom(Duty::meet).side_at_min != -1)
        return {rule_14_side, max, 0, "Passed starboard to starboard — Rule 14 asks for port to port."};
    if (turn && off(*turn)) return {rule_14_side, max, max, "Passed port to port."};
    return {rule_14_side, max, 0,
        "Passed port to port, but without a clear alteration of course: Rule 14 asks one of each "
        "vessel."};
}

CheckRow Marker::stand_on(int max) const
{
    if (!act) return {rule_17a, max, max, "Kept course and speed throughout."};
    const bool acted = std::ranges::all_of(run.tg,
        [&](const TargetTally& v) { return !v.gives_way || (v.acted_t >= 0 && v.acted_t <= act->t); });
    if (acted)
        return {rule_17a, max, max,
            fmt::format("Kept course and speed until the give-way vessel had acted (own action at T+{}).",
                clock(act->t))};
    return {rule_17a, max, 0,
        fmt::format("Manoeuvred at T+{}, before the give-way vessel had a chance to act — the stand-on "
                    "vessel keeps her course and speed.",
            clock(act->t))};
}

CheckRow Marker::safe_speed(int max) const
{
    if (run.off_sea_speed)
        return {rule_19b, max, max, "Came off sea speed: engines ready for immediate manoeuvre."};
    return {rule_19b, max, 0,
        "Stayed at NAV FULL (sea speed) in fog — proceed at a safe speed with engines ready for "
        "immediate manoeuvre."};
}

CheckRow Marker::fog_signal(int max) const
{
    double heard = 0, silent = 0;  // s, the end of the last right signal; the longest time without one
    const double until = std::min(run.time, run.over_t);
    const FogCalls calls = whistle.fog_calls(until);
    for (auto& call : calls) {
        if (!call.right) continue;
        silent = std::max(silent, call.t - heard);
        heard = call.end;
    }
    silent = std::max(silent, until - heard);
    const std::string wrong = misleading(calls);
    const auto asked = fmt::format("one prolonged{} at intervals of not more than 2 minutes.",
        run.nuc_t >= 0 ? " and, not under command, two short blasts" : " blast");
    if (heard <= 0) return {rule_35a, max, 0, "No fog signal — " + asked + wrong};
    if (silent <= 120) return {rule_35a, max, max, "Fog signal sounded." + wrong};
    return {rule_35a, max, max / 2,
        fmt::format("Fog signal not kept up: none for as long as {} — {}{}", clock(silent), asked, wrong)};
}
