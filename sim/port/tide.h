#pragma once
#include "base/sim_math.h"
#include "sim/terms/terms.h"
#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct TidePhase {
    double h0;  // tide hour when the exercise begins: 0 at the slack before the positive stream
    double sf;  // spring factor, 1 at springs
};

// How the tide runs through one port area.
struct TideArea {
    struct Point {
        dvec2 m;
        double strength;    // 0..1
        double half_width;  // m
    };

    std::string_view port;
    double rate;                // kn, at springs on the strongest part of the axis
    double bg, rot;             // shares that run along and across the axis, away from it
    std::string_view pos, neg;  // the stream's names, along the axis and against it
    std::string_view where;
    std::vector<Point> axis;
};

// The tidal stream of a port: strong along a curved axis, turning about away from it, weak where it shoals
// and almost still in the basins.
class TidalStream {
public:
    static constexpr double PERIOD_H = 12.4167;

    // None for a port that has no tide table.
    static std::optional<TidalStream> for_port(std::string_view port);
    static std::vector<dvec2> axis_of(std::string_view port);  // m; empty without a table
    void shelter(dvec2 pier, double length);  // the middle of a pier and its length, m: still water round it

    static TidePhase phase_for(std::string_view exercise, double start_h);  // any, but always the same
    void set_phase(TidePhase);

    // kn, at a place in nm with that depth in m
    dvec2 at(dvec2 nm, double t, double depth = 40) const;

    double hour(double t) const;       // 0..PERIOD_H
    double axis_rate(double t) const;  // kn, on the strongest part of the axis
    double slack_in(double t) const;   // h
    double axis_dir(dvec2 m) const;    // the way the positive stream sets there, degrees true

    // A sentence for the briefing; empty where the stream doesn't matter.
    std::string brief_text(double t = 0) const;
    static std::string brief_for(std::string_view port, TidePhase);

private:
    struct Basin {
        dvec2 c;
        double inner, outer;  // m
    };
    struct Shape {
        dvec2 along;      // unit vector
        double near = 0;  // 1 on the axis
        double strength_near = 0, strength = 0;
    };

    explicit TidalStream(const TideArea&);

    const TideArea* area;
    std::vector<Basin> basins;
    TidePhase phase{0, 1};

    Shape shape(dvec2 m) const;
    double shelter_at(dvec2 m, double depth) const;
};

// Clock hour at which an exercise begins
constexpr double start_hour(TimeOfDay tod)
{
    return tod == TimeOfDay::night ? 23.5 : tod == TimeOfDay::dusk ? 18.2 : 10;
}
