#pragma once
#include "sim/ship/contact.h"
#include "sim/ship/vessel.h"

// A barge at the end of a tug's wire: pulled while the wire is taut, drifting while it is slack. The wire
// hangs in a curve that flattens as the tug pulls. Metres and m/s.
struct Tow {
    static constexpr double WIRE_W = 90;  // N/m in water

    double L, B;       // of the barge
    double length;     // of wire
    dvec2 c{}, vel{};  // the barge's middle, east and north
    double hdg = 0;    // degrees true
    double span = 0;   // from tug to barge
    double sag = 1;
    double H = 0;  // N, horizontal tension; 0 until the first step
    bool taut = true;
    double phase;  // rad, of her yawing

    explicit Tow(const Vessel& tug);
    void step(const Vessel& tug, double dt);

    // What the lights and shapes go by: from the tug's stern to the barge's after end, m
    double whole() const { return length + bridle() + L / 2; }
    Contact barge(const Vessel& tug) const;  // as others see her
    static dvec2 towing_point(const Vessel& tug);

private:
    double bridle() const { return L / 2 + 6; }  // from her middle to where the wire begins
};
