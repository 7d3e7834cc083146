/*
 * Declares the coroutines that the table in stops.cpp points to, each with the shape that
 * TourStop::run requires: a Tour by reference in, a Task out.
 */
#pragma once
#include "scenes/shell/tour/tour.h"

// menus.cpp
Task stop_splash(Tour&);
Task stop_notice(Tour&);
Task stop_menu(Tour&);
// The table lists it as vesselcard, and that is the name --only has to give.
Task stop_ships(Tour&);
Task stop_lists(Tour&);
Task stop_briefing(Tour&);
Task stop_settings(Tour&);
Task stop_about(Tour&);

// film.cpp
Task stop_replay(Tour&);
// Listed as replaysave with asked_for set, so a tour without --only passes it by.
Task stop_save_frames(Tour&);

// career.cpp
Task stop_career(Tour&);
Task stop_assess(Tour&);

// mission_photos.cpp
Task stop_mission_photos(Tour&);

// bridge.cpp
Task stop_bridge(Tour&);
Task stop_wings(Tour&);

// guide.cpp
Task stop_guide(Tour&);
Task stop_tutorial(Tour&);

// panels.cpp
Task stop_panels(Tour&);

// alongside.cpp
Task stop_alongside(Tour&);

// sea.cpp
Task stop_sea(Tour&);

// ports.cpp
Task stop_ports(Tour&);

// afloat.cpp
Task stop_afloat(Tour&);

// runs.cpp
Task stop_play(Tour&);
Task stop_debrief(Tour&);
Task stop_photo(Tour&);
Task stop_trials(Tour&);
Task stop_messages(Tour&);
Task stop_boards(Tour&);
Task stop_gear(Tour&);

// crew.cpp
Task stop_handover(Tour&);
Task stop_team(Tour&);
Task stop_orders(Tour&);
Task stop_vhf(Tour&);

// voice.cpp
Task stop_mic(Tour&);
Task stop_mic_setup(Tour&);

// anchoring.cpp
Task stop_anchoring(Tour&);

// emergencies.cpp
Task stop_steering(Tour&);
// The four emergencies carry the prefix e_ in the table, here e_blackout.
Task stop_blackout(Tour&);
Task stop_fire(Tour&);
Task stop_overboard(Tour&);
