#pragma once
#include "sim/mission/scene.h"

// How a ship crosses a traffic separation scheme (Rule 10).
struct TssTrack {
    std::vector<double> crossings;  // degrees to the traffic flow, of each lane crossed
    double slanting = 0;            // of these, under 60°: one at 45° is a whole one

    // `for_another`: she heads as she does to keep clear of a ship (Rule 10(a))
    void step(const PortTss& tss, dvec2 pos, double hdg, double dt, bool for_another);
    StatusLine line(const PortTss& tss, dvec2 pos, double hdg) const;
    std::vector<CheckRow> rows() const;

    static std::string lane_name(int zone, double axis);  // "northbound" …
    // At the waypoint on the far side, or as far beyond the lanes: who has turned to pass astern of a ship
    // comes out miles from it.
    static bool beyond(const PortTss& tss, dvec2 pos, dvec2 waypoint);

private:
    static constexpr int UNKNOWN = 99;

    // s crossing; with less than 60° to the axis; what that costs of it
    double cross_t = 0, cross_bad_t = 0, cross_lost = 0;
    double wrong_t = 0, sep_t = 0;  // s against the flow; in the separation zone without crossing it
    bool yields = false;            // to a ship, on another heading than the lanes ask for
    bool kept_clear = false;        // has done so
    int zone = UNKNOWN, lane_from = UNKNOWN;
    dvec2 lane_hdg{};  // headings in the present lane, summed over the time
    double lane_axis = 0;
};
