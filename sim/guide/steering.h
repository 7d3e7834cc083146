#pragma once
#include "sim/guide/wording.h"

// What a pilot works out ahead, so that an order given a quarter of a minute late still does.

// An order, and for how long.
struct Leg {
    Telegraph order;
    double seconds;
};

// Metres she runs straight on until she is down to a speed, on orders that follow each other; the last one
// stays. Tried on a copy.
double run_down(const Simulation&, std::initializer_list<Leg>, double kn);

// The highest order ahead that doesn't take her above a speed in this wind, sea and depth.
Telegraph order_below(const Simulation&, double kn);

// Keeps her near a speed. An order stands for a while: an engine isn't played with.
struct SpeedPilot {
    std::optional<Telegraph> order;
    double since = 0;  // s

    void keep(Asks&, double kn);  // at it or below
    void give(Asks&, Telegraph, double stands = 60);  // s at least
};

// Brings her along a line by courses of whole degrees, each of which stands for a while.
struct CoursePilot {
    std::vector<dvec2> route;  // m
    size_t leg = 1;            // of the point she makes for
    std::optional<double> course;
    double since = 0;  // s

    void follow(Asks&, double aside = 0);                    // degrees to starboard of what the line asks for
    void steer(Asks&, double wanted, bool at_once = false);  // over the ground

private:
    double drift = 0;  // degrees from her heading to her way over the ground
    int blasts = 0;    // that tell others of the turn; 0: nobody is in sight
};

// Takes the way off her, so that she stops at a point.
struct StopPilot {
    SpeedPilot speed;

    void bring(Asks&, double left, Telegraph most);  // m to go, along her heading
};

// The smallest alteration to starboard that passes every ship this far off; 0 when nothing has to be done.
double keep_clear(const Simulation&, double course, double pass, double least_length = 0);
