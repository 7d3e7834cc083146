#pragma once
#include "sim/port/port_data.h"

namespace PortBridge {

constexpr double GRADE = 0.04;   // m the underside falls with each metre beyond the span
constexpr double MIN_UNDER = 7;  // m, the lowest clearance anywhere under a bridge

struct BridgeSpan {
    std::string name;
    dvec2 a{0}, b{0}, u{0};  // its ends, and the unit vector from a to b
    dvec2 span_c{0};
    double span_w = 0, clear = 0, w = 0;
};

// Where a ship's track crosses a bridge.
struct BridgeCrossing {
    double t = 0;  // 0 at the track's start, 1 at its end
    double s = 0;  // m from the middle of the span, positive toward b
    bool in_span = false;
    double under = 0;  // m clear there
    dvec2 p{0};
};

std::vector<BridgeSpan> list(const PortData&);
double underside(const BridgeSpan&, double s);

// A track that only starts on the bridge's line doesn't cross it: the step before did.
std::optional<BridgeCrossing> crossing(const BridgeSpan&, dvec2 p0, dvec2 p1);

// What the lookout cries when a mast of that air draught is too high there.
std::string strike_words(const BridgeSpan&, const BridgeCrossing&, double air_draught);

// 0 without bridges.
double least_clearance(const PortData&);

}
