#pragma once
#include "sim/sea/berth_face.h"
#include "sim/ship/vessel.h"
#include <array>

// How she moves at bow, middle and stern, and how far they are off the quay.
struct ManoeuvreSample {
    struct Point {
        double gap = 0;      // m off the face
        double speed = 0;    // kn toward it; without a quay to starboard
        double lateral = 0;  // kn to starboard
    };
    std::array<Point, 3> points;  // forward, midships, aft
    bool quay = false;            // near the berth's face
    int side = 1;                 // where it lies: 1 starboard, -1 port
    double angle = 0, rot = 0;    // degrees, the bow off the quay positive; degrees a minute
};

ManoeuvreSample sample(const Vessel&, const BerthFace*);

// How far her nearer end is off the quay, as the officer calls it out: again only when it is news.
struct DistanceCalls {
    static constexpr double EVERY = 22;  // s, at least, between two

    std::string call(const ManoeuvreSample&, double t);  // empty: nothing to say

private:
    double next = 0;  // s
    size_t end = 0;   // the point last called
    int gap = 0;      // m, as called
    int trend = 2;    // 1 closing, 0 steady, -1 opening; 2: not yet called
};
