/*
 * Holds the tour's running order, a fixed table pairing each stop's name with its coroutine, which
 * Tour::run walks from top to bottom and run_tour checks the requested names against.
 */
#include "scenes/shell/tour/stops.h"

// The names must match what --only gives letter by letter. A third value of true keeps a stop out
// of a full tour, so replaysave and mission_photos run when they are named.
constexpr TourStop STOPS[] = {
    {"splash", stop_splash},
    {"notice", stop_notice},
    {"menu", stop_menu},
    {"vesselcard", stop_ships},
    {"lists", stop_lists},
    {"briefing", stop_briefing},
    {"settings", stop_settings},
    {"about", stop_about},
    {"career", stop_career},
    {"bridge", stop_bridge},
    {"wings", stop_wings},
    {"sea", stop_sea},
    {"ports", stop_ports},
    {"afloat", stop_afloat},
    {"play", stop_play},
    {"debrief", stop_debrief},
    {"replay", stop_replay},
    {"replaysave", stop_save_frames, true},
    {"photo", stop_photo},
    {"trials", stop_trials},
    {"messages", stop_messages},
    {"boards", stop_boards},
    {"guide", stop_guide},
    {"tutorial", stop_tutorial},
    {"gear", stop_gear},
    {"assess", stop_assess},
    {"alongside", stop_alongside},
    {"panels", stop_panels},
    {"anchoring", stop_anchoring},
    {"handover", stop_handover},
    {"team", stop_team},
    {"orders", stop_orders},
    {"vhf", stop_vhf},
    {"mic", stop_mic},
    {"mic_setup", stop_mic_setup},
    {"e_steer", stop_steering},
    {"e_blackout", stop_blackout},
    {"e_fire", stop_fire},
    {"e_mob", stop_overboard},
    {"mission_photos", stop_mission_photos, true},
};

std::span<const TourStop> tour_stops()
{
    // The span points into a static table, so it stays valid for the whole run, and iterators from
    // two separate calls can be compared, as run_tour does.
    return STOPS;
}
