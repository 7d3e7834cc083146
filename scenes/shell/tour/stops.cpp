#include "scenes/shell/tour/stops.h"

constexpr TourStop STOPS[] = {
    {"notice", stop_notice},
    {"menu", stop_menu},
    {"briefing", stop_briefing},
    {"play", stop_play},
};

std::span<const TourStop> tour_stops()
{
    return STOPS;
}
