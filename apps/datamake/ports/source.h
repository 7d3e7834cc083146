#pragma once
#include "apps/datamake/ports/grid.h"
#include "sim/port/port_data.h"
#include <array>

// ports/<id>.port, as someone wrote it: the port's data without what is made from them, and how the land and
// the sea bed are shaped. ports/README.md tells it key by key.

// A disc (one point and a radius), a stroke (a line and its width at each point) or an area (a polygon).
struct Shape {
    Polyline pts;
    std::vector<double> w;  // m; empty for an area, twice the radius for a disc

    double distance(dvec2 m) const;  // negative inside
    double size() const;             // m across, about
    Box box() const;
};

// Something that land or water is made of. Exact ones keep their corners; the others are worn by the sea.
struct Draw {
    Shape shape;
    bool land = false, exact = false, paved = false;
    double depth = 0;             // an exact water's
    std::optional<double> rough;  // the ground's own when absent
};

struct Ground {
    std::array<double, 2> rough{
        0.35, 1};          // how far the sea has worn the coast, 0 to 1: least and most along it
    double hills = 100;    // m, the highest ridges
    double ridges = 3600;  // m from one to the next
    struct Summit {
        dvec2 at;
        double h, r;  // m: height, and how far its foot reaches
    };
    std::vector<Summit> summits;
};

// Houses and streets. Ground and streets follow the shore by themselves.
struct Town {
    Shape shape;
    double tall = 25;  // m, the highest houses
};

// Water dredged or scoured to a depth, with sides that rise 1 m in `side`.
struct Dredged {
    Shape shape;
    double depth = 0, side = 10;
};

struct Shoal {
    Shape shape;
    double depth = 0;  // least, m
};

struct Bed {
    std::vector<Sounding> slope;  // m off shore for each metre of depth, at some points of the coast
    double vary = 0.2;            // share by which the depth differs from place to place
    std::vector<Sounding> floor;  // the bay's depth far from any shore, at some points of it
    double berths = 16;           // dredged along the piers, m; 0: the drawn basins say it
    std::vector<Dredged> dredged;
    std::vector<Shoal> shoals;
};

struct PortSource {
    std::string id;
    PortData data;
    Ground ground;
    Bed bed;
    std::vector<Draw> draw;
    std::vector<Town> towns;
    std::vector<Polyline> raw_coast;
    Box cut;  // where the raw coast ends
};

struct ReadSource {
    std::optional<PortSource> source;
    std::string why;
};
ReadSource read_source(std::string_view id, std::string_view port, std::string_view coast);
