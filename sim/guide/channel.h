#pragma once
#include "sim/guide/steering.h"

// Where she is in the channel, and what is wrong with that.
struct ChannelWatch {
    bool entered = false;  // once
    bool inside = false;
    double off = 0, along = 0;  // m: to starboard of the centre line, from its seaward end
    double half = 0;            // m, the channel's half width
    dvec2 first{}, goal{};      // m

    void look(const Simulation&);

    std::string side() const;                       // "42 m stbd of centre"
    std::string entrance(const Simulation&) const;  // how far, and on what bearing
    Advice::Warning port_side(const Simulation&);
    Advice::Warning too_fast(const Simulation&);
    Advice::Warning outside() const;

private:
    Lasting lasts;
};
