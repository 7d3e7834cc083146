#pragma once
#include "sim/ship/vessel.h"
#include <span>

// Where the own ship's stern has been, every 20 m of her way: what her wake is drawn along. East and south in
// metres, as the scene has them, the oldest point first.
struct WakeHistory {
    static constexpr int MOST = 230;
    static constexpr double STEP = 20;  // m

    std::vector<dvec2> points;

    void reset(const Vessel&);   // a straight wake astern, as if she had always sailed this course
    void record(const Vessel&);  // every step
};

dvec2 stern_of(const Vessel&);  // m east and south

// How finely a wake is drawn: its points, and how much longer each stretch is than the one before.
struct WakeDetail {
    size_t points;
    double growth;
};

// The wake from her stem through her stern and along the history, in stretches that grow with the distance.
std::vector<dvec2> wake_polyline(std::span<const dvec2> history, dvec2 stem, dvec2 stern, WakeDetail,
    std::vector<dvec2> last = {});  // an earlier one, whose memory it takes
