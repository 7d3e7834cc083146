#pragma once
#include "sim/guide/soft_landing.h"

// How many marks it costs to bring her parallel to the berth and to keep her so, by one tug pulling harder
// than the other. Worked out backwards like a soft landing, for a ship that the wind turns meanwhile.
class Parallel {
public:
    void learn(const Simulation&, const BerthFace&, SoftLanding::Hands);  // a little at each call
    double costs(double askew, double rot, double more) const;  // degrees, degrees/s, FWD's order less AFT's

private:
    static constexpr double DT = 4;                      // s
    static constexpr double ANGLE = 2, ASKEW = 40;       // degrees: the table's steps, and its ends
    static constexpr double RATE = 0.05, FASTEST = 0.6;  // degrees/s, likewise
    static constexpr int ANGLES = 41, RATES = 25,
                         POWERS = 5;     // one full ahead of the other, half, both alike
    static constexpr double SOON = 150;  // s: what comes later counts less

    // What becomes of her heading from a rate of turn on
    struct Run {
        std::array<double, ANGLES> marks{};  // until it ends, by the angle at its beginning
        double turned = 0, rot = 0;          // degrees, degrees/s in the end
        double counts = 1;                   // what comes later
        double lasts = 0;                    // s
    };

    SoftLanding::Hands hands{};  // s
    int left = 0;                // sweeps
    std::vector<Run> runs;       // by power and rate: until the next look, and on each order
    std::vector<double> marks;   // by power, angle and rate

    void measure(const Simulation&, const BerthFace&);
    double value(double askew, double rot, int power) const;
    double after(const Run&, int angle, int power) const;
};
