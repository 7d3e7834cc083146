#pragma once
#include "scenes/instruments/ecdis_pen.h"
#include "sim/port/chart.h"
#include "sim/watch/chart_place.h"

struct Waters;

// Coast, depth contours and shading of a port, made ready for one scale: lines lose the points that it can't
// show, so that no range draws more than it needs.
struct ChartGround {
    void fit(const PortChart&, double scale);  // units a nm; cheap while neither changes
    void forget() { scale = 0, depths = nullptr; }

    // Shading and contours; beyond the depths that were measured the sea is grey.
    void draw_water(const ChartPen&, const PortChart&, double safety_contour) const;
    void draw_soundings(ChartPen&, double safety_contour) const;
    void draw_land(const ChartPen&) const;

private:
    struct Line {
        std::vector<dvec2> points;
        Rect reach;  // nm
    };
    struct Level {
        double depth;  // m
        std::vector<Line> lines;
    };
    struct Land {
        Canvas::Shape shape;
        Rect reach;
    };

    void add(std::vector<Line>&, Polyline) const;
    void choose_soundings(const PortChart&);
    void draw_lines(const ChartPen&, const std::vector<Line>&, Color, double width) const;

    double scale = 0;
    TexturePtr depths;
    std::vector<Level> contours;
    std::vector<Land> land;
    std::vector<Line> coast;
    std::vector<Sounding> soundings;  // nm: those with room to be read
    mutable std::vector<dvec2> px;    // of the line that is being drawn
};

// The stream as arrows on a grid that lies still on the ground, sampled anew every 20 s.
struct ChartStream {
    void draw(ChartPen&, const Waters&, double t);

private:
    struct Key {
        double spacing = 0;
        glm::dvec2 first{0};
        int n = 0;
        double when = -1;
        const Waters* waters = nullptr;
        bool operator==(const Key&) const = default;
    } key;
    struct Sample {
        dvec2 nm, kn;
        bool rated;  // every other one has its rate beside it
    };
    std::vector<Sample> samples;
};

// Channel, bridges, lanes, anchorages and the pilots' boarding ground.
void draw_harbour_plan(ChartPen&, const PortData&);

// Buoys and lights. On a small scale without the pairs along channels, and without what would cover another.
struct ChartMarks {
    ChartMarks(ChartPen&, std::span<const ChartAid>);  // takes the places of their names
    void draw(const ChartPen&) const;

private:
    struct Mark {
        const ChartAid* aid;
        dvec2 px;
        std::optional<dvec2> name;
    };
    std::vector<Mark> shown;
};

// Parallels and meridians at whole minutes, named where no panel covers the name.
struct Graticule {
    Graticule(ChartPen&, GeoPoint origin);  // takes the places of their names
    void draw(const ChartPen&) const;

private:
    struct Name {
        dvec2 at;
        std::string text;
    };
    std::vector<std::pair<dvec2, dvec2>> lines;
    std::vector<Name> names;
};
