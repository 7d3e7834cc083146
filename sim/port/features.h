#pragma once
#include "sim/port/port_data.h"
#include <string_view>

// A named point of a port: "pbg", "spot:A4", "chan:0", "buoy:CA", "berth:1", "berth_app:1", "xy:3339,-4300".
std::optional<dvec2> feature(const PortData&, std::string_view name);

// Every name that `feature` finds in this port, but those that state a position.
std::vector<std::string> feature_names(const PortData&);

// Where a ship starts; nothing when the port lacks the feature that her start is measured from.
std::optional<dvec2> start_point(const PortData&, const ScenarioStart&);

// Where a ship is beside a channel's centre line.
struct ChannelOffset {
    double off = 0;    // m, positive on the starboard side of a ship bound inward; infinite without a channel
    double along = 0;  // m from the seaward end
    double way = 0;    // degrees true, inward, of the leg she is in
    double half = 0;   // m, half the channel's width

    // On her way in it, with a little room beside the buoys
    bool inside() const { return std::abs(off) < half + 60 && along > 300; }
};
ChannelOffset channel_offset(const PortData&, dvec2 pos);

struct TssPosition {
    int zone = 0;     // 0 between the lanes, 1 in a lane, 2 outside; negative to the right of the axis
    double axis = 0;  // degrees true
    double off = 0;   // m from the centre line, positive to its left
};
TssPosition tss_where(const PortTss&, dvec2 pos);

// The way traffic goes there: each lane has the separation zone on its port side.
double tss_flow(int zone, double axis);
