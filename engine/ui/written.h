#pragma once
#include "engine/ui/control.h"

// What stands written on the screen, for whoever looks that nothing is covered, cut off, too small or too
// pale.
struct Written {
    std::string text;
    Rect box;           // the letters themselves, in view units
    double pixels;      // type size
    const Control* on;  // what it is written on
};
void collect(const Control&, double unit, std::vector<Written>& all);  // unit: real pixels
