#pragma once
#include <glm/vec2.hpp>

// The race that a propeller drives through the water, as the sea draws it.
struct PropWash {
    double ahead = 0, astern = 0;  // 0..1
    double rudder = 0;             // sine of its angle, by which it turns the race
    double run = 0;                // m that the water behind her has gone aft

    // rpm: of full revolutions; rudder in degrees, speed in knots through the water
    void step(double dt, double rpm, double rudder, double kn);

private:
    bool fresh = true;
};

// What the propellers of a tug throw at the water behind them, or before her when she pulls.
struct WaterJet {
    static constexpr double REACH = 160;  // m

    glm::dvec2 from{0}, along{0, 1};  // m east and south; unit vector
    double power = 0;                 // 0..1
    double free = REACH;              // m until a hull stops it
    double run = 0;                   // m that its water has gone
};
