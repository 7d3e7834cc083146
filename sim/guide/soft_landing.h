#pragma once
#include "sim/guide/guide.h"
#include <algorithm>
#include <cmath>

// A table of marks by power, row and column, with straight lines between rows and columns
template <int ROWS, int COLUMNS>
double between(const std::vector<double>& marks, int power, double row, double column)
{
    const double r = std::clamp(row, 0., ROWS - 1.001), c = std::clamp(column, 0., COLUMNS - 1.001);
    const double* at = &marks[size_t((power * ROWS + int(r)) * COLUMNS + int(c))];
    const auto mix
        = [](double a, double b, double share) { return a + share * (b - a); };  // quicker than lerp
    const auto along = [&](const double* m) { return mix(m[0], m[1], c - int(c)); };
    return mix(along(at), along(at + COLUMNS), r - int(r));
}

// How many marks it costs to bring her in from each distance and speed by the best orders to both tugs, which
// come sooner or later. Worked out backwards from the fenders, for a ship that lies parallel to them in this
// wind.
class SoftLanding {
public:
    static constexpr double REACH = 6;                             // m off, where the lines take over
    static constexpr double ANSWERS = 12;                          // s until a tug gives what she was told
    static constexpr double ORDER = 0.4;                           // marks that one costs
    static constexpr std::array<double, 4> LASTS{1e9, 8, 20, 40};  // s that a tug works: for good, or a while

    // An order is read when it's shown, and obeyed so much later. Who reads beforehand when a tug is to end
    // has his hand on the key in time, unless it takes him longer.
    struct Hand {
        double starts;  // s from reading an order
        double finds;   // s from reading when it is to end
        double late;    // s after that, with his hand on the key

        double ends(double lasts) const { return std::max({lasts + late, finds, 0.}); }  // s after it began
    };
    using Hands = std::array<Hand, 2>;  // done soon and done late

    double minute = 0.6;  // marks that it is worth
    double rocks = 0;     // kn that the waves may add

    // For who takes so long to obey, and what a minute is worth. A little is worked out at each call.
    void learn(const Simulation&, const BerthFace&, Hands, double worth);
    double landed(double kn) const;                           // marks
    double costs(double gap, double kn, double power) const;  // m off, towards the berth, what both tugs give
    static bool differ(const Hands&, const Hands&);           // by so much that it must be learnt anew

private:
    static constexpr double DT = 2;                           // s
    static constexpr double GAP = 2, FAR = 120;               // m: the table's steps, and its end
    static constexpr double LEAST = -1, STEP = 0.05;          // kn, likewise
    static constexpr int GAPS = 61, SPEEDS = 53, POWERS = 4;  // full pull, half, none, half push

    // What becomes of her from a speed on
    struct Run {
        double most = 0, end = 0;     // m nearer
        double then = 0;              // kn in the end
        double minutes = 0;           // until then
        std::vector<double> way, kn;  // m nearer, and how fast then, each DT
    };
    struct From {
        Run waits;  // until the next look
        // The tugs told another power, or nothing, for each of LASTS
        std::array<std::array<std::array<Run, 2>, LASTS.size()>, POWERS> orders;
    };

    Hands hands{};              // s
    int left = 0;               // sweeps
    std::vector<From> runs;     // by power and speed
    std::vector<double> marks;  // by power, gap and speed

    static double power_of(int p) { return 0.5 * p - 1; }
    static bool may(int from, int to) { return to != from && power_of(from) * power_of(to) >= 0; }
    void measure(const Simulation&, const BerthFace&);
    double value(double gap, double kn, int power) const;
    double after(const Run&, double gap, int power) const;
    double by_lines(const Run&, double gap, int power) const;
    double best(int speed, double gap, int power) const;
};

// N towards the berth, on a ship that lies parallel to it
double wind_on(const Simulation&, const BerthFace&);
