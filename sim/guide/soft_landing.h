#pragma once
#include "sim/guide/guide.h"

// How many marks it costs to bring her in from each distance and speed, if both tugs get the best orders, but
// late. Worked out backwards from the fenders, for a ship that lies parallel to them in this wind.
class SoftLanding {
public:
    static constexpr double REACH = 6;                                // m off, where the lines take over
    static constexpr double MINUTE = 1.2;                             // marks that it is worth
    static double order(double takes) { return 2.2 + 0.03 * takes; }  // likewise: the slow do better with few
    static double late(double takes) { return 8 + 0.4 * takes; }      // s more than he usually takes
    static double landed(double kn);                                  // marks

    // For who takes so many seconds to obey. A little is worked out at each call.
    void learn(const Simulation&, const BerthFace&, double takes);
    double costs(double gap, double kn, double power) const;  // m off, towards the berth, what both tugs give

private:
    static constexpr double DT = 2;                           // s
    static constexpr double GAP = 2, FAR = 120;               // m: the table's steps, and its end
    static constexpr double LEAST = -1, STEP = 0.05;          // kn, likewise
    static constexpr int GAPS = 61, SPEEDS = 53, POWERS = 4;  // full pull, half, none, half push

    // What becomes of her from a speed on, once the tugs are told another power
    struct Run {
        std::vector<double> way, kn;  // m nearer, and how fast then, each DT
    };

    double hand = 0;            // s
    int left = 0;               // sweeps
    std::vector<Run> runs;      // by speed, power before and after
    std::vector<double> marks;  // by power, gap and speed

    static double power_of(int p) { return 0.5 * p - 1; }
    const Run& run(int speed, int before, int after) const
    {
        return runs[size_t((speed * POWERS + before) * POWERS + after)];
    }
    void measure(const Simulation&, const BerthFace&);
    double value(double gap, double kn, int power) const;
    double after(const Run&, double gap, double seconds, int power) const;
    double by_lines(const Run&, double gap, int power) const;
    double changed(int speed, double gap, int before, int to) const;
    double best(int speed, double gap, int power) const;
};
