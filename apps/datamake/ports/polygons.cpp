/*
 * Does set arithmetic on land polygons with Clipper, in whole centimetres, and measures single
 * polygons. The public operations differ only in the ClipType and the second list that they give
 * to cut, which converts both lists through whole and turns the outer outlines of the result back
 * into metres.
 */
#include "apps/datamake/ports/polygons.h"
#include <cmath>
#include <polyclipping/clipper.hpp>

using namespace ClipperLib;

namespace {

constexpr double CM = 100;  // in a metre

Paths whole(const std::vector<Polyline>& land)
{
    Paths paths;
    for (auto& polygon : land) {
        auto& path = paths.emplace_back();
        // Halves round upward on either side of zero: -0.125 m becomes -12, not -13.
        for (auto& p : polygon)
            path.push_back({cInt(std::floor(p.x * CM + 0.5)), cInt(std::floor(p.y * CM + 0.5))});
        // Wound alike, two overlapping polygons add up to 2, which non-zero filling counts as
        // inside; wound against each other they would cancel to 0 and leave a gap.
        if (!Orientation(path)) ReversePath(path);
    }
    return paths;
}

std::vector<Polyline> cut(ClipType type, const std::vector<Polyline>& a, const std::vector<Polyline>& b)
{
    Clipper clipper;
    clipper.AddPaths(whole(a), ptSubject, true);
    clipper.AddPaths(whole(b), ptClip, true);
    Paths paths;
    clipper.Execute(type, paths, pftNonZero, pftNonZero);
    std::vector<Polyline> land;
    for (auto& path : paths) {
        if (!Orientation(path)) continue;  // a hole
        auto& polygon = land.emplace_back();
        for (auto& p : path) polygon.push_back({double(p.X) / CM, double(p.Y) / CM});
    }
    return land;
}

}

std::vector<Polyline> joined(const std::vector<Polyline>& a, const std::vector<Polyline>& b)
{
    return cut(ctUnion, a, b);
}

std::vector<Polyline> without(const std::vector<Polyline>& land, const std::vector<Polyline>& water)
{
    return cut(ctDifference, land, water);
}

std::vector<Polyline> clipped(const std::vector<Polyline>& land, dvec2 sw, dvec2 ne)
{
    return cut(ctIntersection, land, {{sw, {ne.x, sw.y}, ne, {sw.x, ne.y}}});
}

double area(const Polyline& polygon)
{
    double sum = 0;
    for (size_t i = 0, n = polygon.size(); i < n; i++) {
        dvec2 a = polygon[i], b = polygon[(i + 1) % n];
        sum += a.x * b.y - a.y * b.x;
    }
    return sum / 2;
}

bool inside(const Polyline& polygon, dvec2 m)
{
    bool in = false;
    for (size_t i = 0, n = polygon.size(); i < n; i++) {
        dvec2 a = polygon[i], b = polygon[(i + 1) % n];
        // An end at exactly m.y counts as below, so a ray through a corner crosses once, and a
        // level edge never gets as far as the division by its zero height.
        if ((a.y > m.y) != (b.y > m.y) && m.x < a.x + (m.y - a.y) / (b.y - a.y) * (b.x - a.x)) in = !in;
    }
    return in;
}
