#pragma once
#include "sim/watch/arpa.h"
#include <deque>
#include <map>
#include <span>

// One radar screen: its range, its antenna, and what it keeps from turn to turn. All that the operator sets
// is shared by both screens and stands in Arpa.
struct RadarDisplay {
    static constexpr size_t TRAILS = 12;
    static constexpr double TRAIL_S = 30;  // between them

    struct Snapshot {
        dvec2 own;  // nm
        std::vector<dvec2> ships;
    };

    int range_idx = Arpa::DEFAULT_RANGE_IDX;
    double sweep = 0;                                   // rad, true bearing of the antenna
    int scan = 0;                                       // full turns
    std::map<std::string, dvec2, std::less<>> painted;  // nm, where the sweep met each ship last
    std::deque<Snapshot> trails;                        // oldest first
    double trail_t = 0;                                 // s since the last one
    std::optional<dvec2> tm_center;                     // nm, the middle of the true-motion picture
    int tm_reset_n = -1;                                // of Arpa, when that was set

    double range() const { return Arpa::RANGES[size_t(range_idx)]; }
    dvec2 echo_of(const Contact&) const;
    double since_sweep(double bearing) const;  // s; the bearing in radians

    void step(double dt, const Arpa&, const Contacts&);  // the ships as they are now; s of the ship's clock
    void reset();

private:
    void center(const Arpa&);
};

// Where sea positions stand on a radar screen of a given size. Lengths in units of the page.
struct RadarPlot {
    double least;    // type size
    double fs, sfs;  // type sizes
    double column;   // width of the data beside the picture
    dvec2 c;
    double R;           // of the picture
    double k;           // units a nautical mile
    dvec2 centre;       // nm, what stands at c
    double up;          // degrees true
    dvec2 east, north;  // units a nautical mile

    // `unit`: how many of the page's one of the view has, or a real pixel in the wheelhouse. Type never gets
    // smaller than eight of them: a phone's pixels are too fine to count.
    RadarPlot(dvec2 size, double unit, const RadarDisplay&, const Arpa&, dvec2 own, double hdg);

    dvec2 sv(dvec2 d) const { return east * d.x + north * d.y; }
    dvec2 s(dvec2 p) const { return c + sv(p - centre); }
    dvec2 unproject(dvec2 q) const;
    bool inside(dvec2 q, double margin = 0) const;
    dvec2 towards(double bearing) const;  // a direction on the screen, for a true bearing in degrees

    // `b`, or where the way to it from `a` leaves the picture.
    dvec2 to_rim(dvec2 a, dvec2 b) const;
};

// The end of a line from a to b, cut where it leaves a circle; a when it misses it.
dvec2 clip_to_circle(dvec2 a, dvec2 b, dvec2 c, double R);

// The id of the echo or track that lies nearest to a place on the screen; empty when none is close. `finger`:
// how far beside her, in the page's units, a tap still means her, however small the picture is.
std::string pick(
    const RadarPlot&, dvec2 at, double finger, const RadarDisplay&, const Arpa&, std::span<const Contact>);
