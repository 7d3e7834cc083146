#include "sim/guide/plans.h"
#include "base/phrase.h"
#include "base/text.h"
#include "sim/guide/coaches.h"

namespace {

constexpr const char* COMPLETE = "Exercise complete — END EXERCISE";

const StepPlan PLANS[] = {
    {"pilot",
        {"Reduce to 6–8 kn before the boarding ground", "Steer for the pilot boarding ground",
            "Make a lee on the port side — wind on the starboard bow",
            "Hold course and speed until the pilot is aboard"},
        "Pilot on board — well done", boarding_coach},
    {"pilot_entry",
        {"Reduce to 6–8 kn, steer for the pilot boarding ground",
            "Make a lee on the port side — wind on the starboard bow",
            "Hold course and speed until the pilot is aboard",
            "Enter the channel on its starboard side (red lights to starboard), 10 kn or less",
            "Proceed up the channel to the inner harbour"},
        "Inner harbour reached", boarding_coach},
    {"anchor",
        {"Steer for A4 — approach head to wind", "Reduce speed — under 3 kn by 3 cables off",
            "Take all way off on the position, head to wind", "Let go the anchor — LET GO ANCHOR",
            "Touch astern to lay out the cable until brought up"},
        "Brought up — keep an anchor watch", anchoring_coach},
    {"tss",
        {"Approach the scheme at right angles to the lanes",
            "Cross the first lane at right angles — Rule 10(c)",
            "Cross the separation zone — do not linger in it",
            "Cross the second lane at right angles — Rule 10(c)",
            "Clear of the scheme — proceed to the waypoint"},
        "Across the TSS — crossing report sent", crossing_coach},
    {"channel",
        {"Enter the channel on the starboard side — Rule 9(a)",
            "Keep to starboard of the centre line, 12 kn or less",
            "Meeting the outbound ship — pass port to port, Rule 14",
            "Proceed up the channel to the terminal approach"},
        "Terminal approach reached", channel_coach},
    {"fog",
        {"Safe speed — 10 kn or less, engines ready, Rule 19(b)",
            "Sound the fog signal — FOG SIG, Rule 35(a)",
            "Enter the channel on the starboard side — Rule 9(a)",
            "Radar contact ahead — keep right, no alteration to port, Rule 19(d)",
            "Proceed to the terminal approach"},
        "Terminal approach reached in fog", channel_coach},
    {"night",
        {"Head for the sea buoy — white Mo(A) light", "Enter the channel — red lights to starboard (IALA B)",
            "Keep to starboard of centre — identify the lights you see",
            "Meeting the outbound ship — pass port to port, Rule 14", "Proceed to the terminal approach"},
        "Terminal approach reached", channel_coach},
    {"mob",
        {"Keep a lookout — steady on course", "Hard over to STARBOARD — swing the stern clear",
            "At 60° off, hard over to PORT — come round to the reciprocal",
            "Steady on the reciprocal — ease the speed, look for the person",
            "Approach slowly — stop close to the person"},
        "Person recovered — well done", man_overboard_coach},
    {"mob_missing",
        {"Keep a lookout — steady on course",
            "Person missing: alarm, extra lookouts, choose Scharnow or Williamson",
            "Turn back — come round to the reciprocal of your course",
            "Steady on the reciprocal — back along your own track, look out",
            "Approach slowly — stop close to the person"},
        "Person recovered — well done", man_overboard_coach},
    {"e_steering",
        {"Keep a lookout — alter to starboard for the crossing ship",
            "Steering alarm: ACK, hand steering, call the Master",
            "Change over: No.2 pump, NFU, or emergency steering",
            "Speed off her — HALF or less; NUC signal if she cannot steer",
            "Steering back: NUC down, warn ships, resume your course"},
        "Steering restored — END · DEBRIEF", emergency_coach},
    {"e_blackout",
        {"Keep a lookout — the ship ahead, steady on course",
            "Blackout: ACK, telegraph to STOP, call the Master and engine room",
            "NUC lights, warn ships — hand steering on the emergency pump",
            "Engine ready: telegraph at STOP, then restart", "Under way again — take the NUC lights down"},
        "Power and engine back — END · DEBRIEF", emergency_coach},
    {"e_engine",
        {"Proceed toward the pilot boarding ground",
            "Engine shut down: ACK, telegraph to STOP, call the Master and engine room",
            "NUC signal, inform VTS — keep her heading while she has way",
            "Engine ready: telegraph at STOP, then restart — HALF at most",
            "Under way again — take the NUC signal down"},
        "Engine back — END · DEBRIEF", emergency_coach},
    {"e_fire",
        {"Keep a lookout — steady on course", "Fire alarm: ACK, send the fire patrol, call the Master",
            "Fire confirmed: general alarm 7 + 1, muster, stop the ventilation",
            "Fire aft: bring the wind ahead — and reduce speed",
            "Inform VTS — fight the fire until it is out"},
        "Fire out — END · DEBRIEF", emergency_coach},
    {"heavy",
        {"Ease the speed — 8 kn or less", "Turn into the sea — wind and sea 10–50° on the bow",
            "Hove-to: hold the sea on the bow at steerage way"},
        "Hove-to — ride it out", heavy_weather_coach},
    {"berth",
        {"Proceed up the harbour at slow speed for Pier 1", "Make the two tugs fast on the starboard side",
            "Take the way off — stop abreast the berth",
            "Let the tugs push her in — land flat, 0.2 kn or less",
            "Make fast the lines — MAKE FAST · LINES"},
        "All fast — finished with engines", berthing_coach},
    {"crossing_giveway",
        {"Vessel A crossing from starboard — you give way, Rule 15",
            "Alter early and boldly to starboard — 30° or more, Rules 16, 8",
            "Hold the new course — pass astern of her", "Past and clear — resume course {crs}"},
        COMPLETE, encounter_coach},
    {"headon",
        {"Vessel B ahead on a reciprocal course — head-on, Rule 14",
            "Alter course to starboard — pass port to port",
            "Hold the new course until she is past and clear", "Past and clear — resume course {crs}"},
        COMPLETE, encounter_coach},
    {"crossing_standon",
        {"Vessel C crossing from port — you stand on, Rule 17",
            "Keep your course and speed — watch her bearing",
            "She is giving way — stand on until past and clear", "Past and clear — carry on"},
        COMPLETE, encounter_coach},
    {"overtaking",
        {"You are overtaking vessel D — keep out of her way, Rule 13",
            "Alter early to pass her well clear — 0.5 nm or more",
            "Keep clear until past — do not cut across her bow", "Past and clear — resume course {crs}"},
        COMPLETE, encounter_coach},
    {"fog_open",
        {"Safe speed — come off sea speed, engines ready, Rule 19(b)",
            "Sound the fog signal — FOG SIG, Rule 35(a)",
            "Target E forward of the beam — alter to STARBOARD, Rule 19(d)",
            "Hold until she is past and clear", "Past and clear — resume course {crs}"},
        COMPLETE, encounter_coach},
    {"traffic",
        {"Assess all three — A crossing, B meeting, F overtaking, Rule 7",
            "One early, bold alteration to starboard — 30° or more",
            "Hold until every ship is past and clear", "Resume course {crs}"},
        COMPLETE, encounter_coach},
};

std::string key_of(const ScenarioRecord& sc)
{
    if (sc.mission == MissionKind::emergency) return "e_" + std::string(EMERGENCY_KIND(sc.emergency.kind));
    if (sc.mission == MissionKind::mob && sc.emergency.situation != MobSituation::immediate)
        return "mob_" + std::string(MOB_SITUATION(sc.emergency.situation));
    if (sc.mission != MissionKind::none) return std::string(MISSION_KIND(sc.mission));
    if (sc.kind != ScenarioKind::sea) return "";
    return sc.encounter == Encounter::fog ? "fog_open" : std::string(ENCOUNTER(sc.encounter));
}

}

const StepPlan* step_plan(const ScenarioRecord& sc)
{
    const auto found = std::ranges::find(PLANS, key_of(sc), &StepPlan::key);
    return found == std::end(PLANS) ? nullptr : found;
}

std::vector<std::string> plan_lines(const ScenarioRecord& sc, double course)
{
    const StepPlan* plan = step_plan(sc);
    if (!plan) return {};
    auto lines
        = sc.steps.empty() ? std::vector<std::string>(plan->steps.begin(), plan->steps.end()) : sc.steps;
    for (std::string& line : lines) replace_all(line, "{crs}", three_figures(course) + "°");
    return lines;
}

std::vector<std::string> plan_lines(const ScenarioRecord& sc)
{
    return plan_lines(sc, sc.start ? sc.start->hdg : 45);
}
