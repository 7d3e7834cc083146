#pragma once
#include "base/units.h"
#include "base/words.h"
#include <string>

// All that a run can be marked on: a rule towards other ships, an objective of a mission, a step of a drill.
// clang-format off
enum class Check {
    rule_8a, rule_8b, rule_13, rule_13_8a, rule_14, rule_14_side, rule_14_15, rule_15, rule_16, rule_16_port,
    rule_17a, rule_17c, rule_19b, rule_19d, rule_19d_turn, rule_34, rule_35a,
    rule_8_14, rule_8_16, rule_9a, rule_10b, rule_10b_zone, rule_10c, rule_19d_port, rule_30, rule_35,
    safe_speed, safe_water, arrival, lights, passage, air_draught, small_craft,
    pilot_speed, pilot_lee, pilot_position, pilot_time, pilot_seamanship,
    entry_speed, entry_lee, entry_pilot, entry_arrival,
    anchor, anchor_position, anchor_speed, anchor_heading, anchor_seamanship, anchor_clearance, anchor_watch,
    berth_approach, berth_landing, berth_alignment, berth_position, berth_contact, berth_lines,
    heave_to, beam_sea, roll, pounding, green_water, parametric_roll,
    mob, mob_alarm, mob_manoeuvre, mob_execution, mob_return, mob_speed,
    emergency, acknowledge, hand_steering, changeover, procedure, engine, telegraph, master, engine_room, warn_ships,
    warn_vts, nuc, restart, reduced_power, slow_down, fire_patrol, general_alarm, muster, ventilation, downwind
};
// clang-format on

std::string_view caption(Check);

// What should have been done. `full_nm` is the distance by which to act for full marks.
std::string should_for(Check, double full_nm = 3, Units = Units::nautical);
