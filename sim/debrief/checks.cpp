// How each check is called in the debrief, and what should have been done. The figures are the marking's.
#include "sim/debrief/checks.h"
#include "base/phrase.h"

using enum Check;

namespace {

struct Row {
    Check check;
    std::string_view caption, should;
};

constexpr auto IN_TIME = "Take early and substantial action as soon as risk of collision is apparent — here "
                         "by {} at the latest.";
constexpr auto TO_STARBOARD
    = "Alter course to starboard in good time so that each vessel passes on the port side of the other.";

// clang-format off
constexpr Table<Check, Row> ROWS{{
    {rule_8a, "Rule 8(a)", IN_TIME},
    {rule_8b, "Rule 8(b)", "Make one bold alteration of 30° or more (or halve the speed) so it is readily apparent by eye and on radar."},
    {rule_13, "Rule 13", "Keep out of the overtaken vessel's way until finally past and clear; do not cut across her bow."},
    {rule_13_8a, "Rules 13, 8(a)", IN_TIME},
    {rule_14, "Rule 14", TO_STARBOARD},
    {rule_14_side, "Rule 14", TO_STARBOARD},
    {rule_14_15, "Rules 14, 15", "Alter to starboard: it clears both the crossing vessel on your starboard side and the vessel meeting you."},
    {rule_15, "Rule 15", "Keep out of her way: alter boldly to starboard and pass astern of her — never cross ahead of a vessel on your starboard side."},
    {rule_16, "Rule 16", IN_TIME},
    {rule_16_port, "Rule 16", "Alter to starboard for a vessel on your starboard side, and pass astern of her."},
    {rule_17a, "Rule 17(a)(i)", "Keep your course and speed while the give-way vessel acts; if in doubt sound five short blasts, and act yourself only under Rule 17(a)(ii)."},
    {rule_17c, "Rule 17(c)", "If you must act as the stand-on vessel, do not alter course to port for a vessel on your own port side."},
    {rule_19b, "Rules 6, 19(b)", "In restricted visibility come off sea speed to a safe speed, with the engines ready for immediate manoeuvre."},
    {rule_19d, "Rule 19(d)", "In restricted visibility, act in ample time once a close-quarters situation is developing."},
    {rule_19d_turn, "Rule 19(d)(i)", "For a vessel detected forward of the beam, alter to starboard — avoid an alteration to port."},
    {rule_34, "Rule 34", "With a vessel in sight, sound the signal with each alteration: 1 short = to starboard, 2 short = to port, 3 short = astern; 5 short when in doubt."},
    {rule_35a, "Rule 35(a)", "Making way in restricted visibility, sound one prolonged blast at intervals of not more than 2 minutes."},

    {rule_8_14, "Rules 8, 14", "In a channel keep to starboard and pass the other ship port to port at a safe distance."},
    {rule_8_16, "Rules 8, 16", "Take early, substantial action to keep every ship at least the marked distance off."},
    {rule_9a, "Rule 9(a)", "Keep as near to the outer limit of the channel on your starboard side as is safe and practicable."},
    {rule_10b, "Rule 10(b)(i)", "In a traffic lane, proceed in the general direction of traffic flow for that lane."},
    {rule_10b_zone, "Rule 10(b)(ii), (e)", "Keep clear of the separation zone except when crossing the scheme."},
    {rule_10c, "Rule 10(c)", "Cross the lanes on a heading as nearly as practicable at right angles to the general direction of traffic flow."},
    {rule_19d_port, "Rule 19(d)", "Avoid an alteration to port for a vessel forward of the beam."},
    {rule_30, "Rule 30", "Once at anchor show the anchor lights (forward and a lower one aft) and the deck lights, and take the steaming lights off; by day one ball forward."},
    {rule_35, "Rule 35", "Making way in restricted visibility, sound one prolonged blast at intervals of not more than 2 minutes (two when stopped)."},

    {safe_speed, "Safe speed", "Keep to the channel's speed limit — a safe speed for the traffic and the visibility (Rule 6)."},
    {safe_water, "Safe water", "Keep inside the dredged channel and the safe water shown on the chart; check the depth under the keel."},
    {arrival, "Arrival", "Carry on up the channel to the terminal approach within the time."},
    {lights, "Lights", "Revise Rules 20–30 and the IALA lights: identify each vessel by her lights before deciding what to do."},
    {passage, "Passage", "Complete the crossing to the waypoint on the far side of the scheme."},
    {air_draught, "Air draught", "Before a bridge: check her air draught against its clearance (with a margin for squat, waves and the tide), and pass in the navigation span — under the green light, between the red pier lights."},
    {small_craft, "Small craft", "Keep a sharp lookout by sight and radar for small craft without AIS (bancas): slow down and give them room."},

    {pilot_speed, "Speed", "Be at 6–8 kn by the boarding ground and hold it."},
    {pilot_lee, "Lee", "Bring the wind on the starboard bow so the port side (the ladder) is the lee side."},
    {pilot_position, "Position", "Hold course and speed steady at the boarding ground for 90 s until the pilot is aboard."},
    {pilot_time, "Time", "Plan the approach back from the boarding ground, so that the pilot is on board within the time."},
    {pilot_seamanship, "Seamanship", "Check the depth under the keel and keep in safe water while you make the lee."},
    {entry_speed, "Boarding speed", "Be at 6–8 kn by the boarding ground and hold it."},
    {entry_lee, "Lee", "Keep the wind on the starboard side for 90 s at the boarding ground: the ladder on the port side then lies in the lee."},
    {entry_pilot, "Pilot", "Make the lee and hold boarding speed until the pilot is on board."},
    {entry_arrival, "Arrival", "With the pilot on board, carry on up the channel to the inner harbour within the time."},

    {anchor, "Anchor", "Let go the anchor before you end the exercise: on the given position, with the way off."},
    {anchor_position, "Position", "Let go within 50 m of the given anchor position."},
    {anchor_speed, "Speed", "Take the way off first: 0.5 kn or less over the ground when letting go."},
    {anchor_heading, "Heading", "Come up head to wind, within 20° of it, before you let go."},
    {anchor_seamanship, "Seamanship", "Let go with no way on, on the position, in safe water — then lay out the cable with a touch astern."},
    {anchor_clearance, "Clearance", "Choose where to let go so her swinging circle stays clear of the ships at anchor round her."},
    {anchor_watch, "Anchor watch", "Once brought up, fix the position and the swinging circle and keep a regular check on the position and the cable."},

    {berth_approach, "Approach", "Be under 3 kn within 3 cables of the berth."},
    {berth_landing, "Landing", "Stop abreast of the berth and let the tugs push her in: land flat on the fenders at 0.2 kn or less."},
    {berth_alignment, "Alignment", "Bring her parallel to the berth (within 5°) before she lands."},
    {berth_position, "Position", "Stop with midships at the berthing position (within 25 m) before going alongside."},
    {berth_contact, "No contact", "Keep clear of the pier, the shore and the bottom all the way in; take the way off in good time, to 0.3 kn or less before she touches the fenders."},
    {berth_lines, "Lines", "Make fast fore and aft as soon as she lies alongside."},

    {heave_to, "Heave-to", "Bring the wind and sea 10–50° on the bow at steerage way (2.5–8 kn) and hold it."},
    {beam_sea, "Beam sea", "Do not lie beam-on to the sea at more than 8 kn: bring her head up to the sea and ease the speed."},
    {roll, "Roll", "Bring the sea on the bow and ease the speed to keep the roll under 12°."},
    {pounding, "Pounding", "Stop the engine, or go astern, as you bring her head up to the sea, and then keep only the way that she needs to steer: less than 5 knots."},
    {green_water, "Green water", "Slow down before she ships green water over the bow."},
    {parametric_roll, "Parametric roll", "Avoid a head or following sea with the encounter period near half the roll period: change course or speed."},

    {mob, "MOB", "Stay with the exercise until the alarm comes, then act at once."},
    {mob_alarm, "Alarm and marks", "Raise the alarm, set the MOB mark and release the lifebuoy within 15–20 s; for a person reported late raise the alarm within 1 min, set the mark and post lookouts."},
    {mob_manoeuvre, "Manoeuvre", "Choose the turn for the situation: Williamson for a delayed report or at night, Anderson for immediate action, Scharnow for a person missing (not when the person is in sight)."},
    {mob_execution, "Execution", "Steer the turn as laid down (first rudder to the person's side, then to the reciprocal) and come back slowly to the datum."},
    {mob_return, "Return to datum", "Use a Williamson (or Anderson / Scharnow) turn to come back to the datum, within 100 m."},
    {mob_speed, "Speed", "Come in slowly and stop close to the person (3 kn or less near the datum)."},

    {emergency, "Emergency", "Stay with the exercise until the emergency comes, then work through its checklist."},
    {acknowledge, "Alarm", "Acknowledge the alarm at once (within 15 s) and find out what it is."},
    {hand_steering, "Hand steering", "On a steering failure change to hand steering at once (within 30 s)."},
    {changeover, "Changeover", "Restore steering control: the other pump, then NFU, then emergency steering from the steering gear room."},
    {procedure, "Procedure", "Try the quick remedies on the bridge first, the other pump and NFU; order emergency steering when bridge control is lost."},
    {engine, "Engine", "Reduce to HALF AHEAD or less within 2 min while the rudder is not answering."},
    {telegraph, "Telegraph", "Put the telegraph where the checklist says (STOP for a blackout or trip, the slowdown revolutions for a slowdown) within the time."},
    {master, "Master", "Call the Master at once (within 1 min)."},
    {engine_room, "Engine room", "Call the engine room within 1 min for the state of the plant."},
    {warn_ships, "VTS / ships", "Not under command or restricted: warn VTS and ships around (Sécurité) within 3 min and show the NUC signals."},
    {warn_vts, "VTS", "Send a PAN-PAN to VTS within 5 min."},
    {nuc, "NUC signal", "Show the NUC signal (two all-round red lights, by day two balls) within 2 min while she cannot manoeuvre, and take it down within 2 min of her answering again."},
    {restart, "Restart", "Put the main engine back in use within 90 s of its being ready."},
    {reduced_power, "Reduced power", "Keep to HALF AHEAD or less after the restart, until the engine room gives full power."},
    {slow_down, "Speed", "Bring the telegraph down at once and leave it there: to the slowdown revolutions, or for a fire to HALF AHEAD or less."},
    {fire_patrol, "Check", "Send the fire patrol within 1 min of the alarm."},
    {general_alarm, "General alarm", "On a confirmed fire sound the general alarm (7 short + 1 long) at once."},
    {muster, "Muster", "Order the muster and head count within 90 s of the general alarm."},
    {ventilation, "Ventilation", "Stop the ventilation and close the fire dampers within 2 min of the fire being confirmed."},
    {downwind, "Fire downwind", "Manoeuvre to put the fire downwind (wind ahead for a fire aft, astern for a fire forward) and reduce speed."},
}};
// clang-format on

constexpr bool in_order()
{
    for (int i = 0; i < VALUES<Check>; ++i)
        if (ROWS[Check(i)].check != Check(i)) return false;
    return true;
}
static_assert(in_order());

}

std::string_view caption(Check check)
{
    return ROWS[check].caption;
}

std::string should_for(Check check, double full_nm, Units units)
{
    std::string text{ROWS[check].should};
    replace_all(text, "{}", dist(full_nm, units, 1));
    return text;
}
