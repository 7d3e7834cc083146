#pragma once
#include "engine/canvas/canvas.h"
#include <glm/common.hpp>

// What has to fit into a map.
struct Reach {
    dvec2 low{1e18}, high{-1e18};

    void add(dvec2 p, double r = 0) { low = min(low, p - r), high = max(high, p + r); }
    bool empty() const { return low.x > high.x; }
    dvec2 middle() const { return (low + high) / 2.0; }
    dvec2 span() const { return high - low; }
};

// Places on a small map, north up, and what every such map has.
struct SmallMap {
    Canvas& c;
    dvec2 size;          // units
    Color halo = CLEAR;  // round its letters
    dvec2 middle{0};     // miles or metres
    double k = 1;        // units to one of them

    void fit(dvec2 middle, dvec2 span, double margin);  // units

    dvec2 at(dvec2 p) const { return size / 2.0 + dvec2(p.x - middle.x, middle.y - p.y) * k; }
    bool shows(dvec2 p) const { return Rect{0, 0, size.x, size.y}.contains(at(p)); }
    double thin(double design) const;  // never less than a pixel

    void line(std::span<const dvec2>, Color, double width) const;
    void net(double step, Color) const;
    void bar(double length, std::string_view, Color, double points = 8.5) const;  // how long that is
    void north(Color, double scale = 1) const;

    // Beside a place of the picture, but never beyond its edge
    void write(dvec2 px, std::string_view, double points, Color) const;
    double width(std::string_view, double points) const;

private:
    Font letters() const;
};
