#pragma once
#include "apps/datamake/ports/grid.h"
#include <array>
#include <cstdint>

// Points joined to triangles as evenly as they allow: no point lies in the circle round a triangle
// (Delaunay). It reckons in whole decimetres, so it is exact and comes out alike everywhere.
class Delaunay {
public:
    explicit Delaunay(const Box&);

    // The point's number. Points that lie at the same place share one.
    int add(dvec2 m);

    // Makes sides of triangles run from one point to the other. All points must be there already.
    void join(int a, int b);

    dvec2 point(int n) const { return {double(points[n + 4].x) / 10, double(points[n + 4].y) / 10}; }
    int size() const { return int(points.size()) - 4; }

    // Three points each, counter-clockwise.
    std::vector<std::array<int, 3>> triangles() const;

private:
    struct Point {
        int64_t x, y;
        int triangle;  // one of those round it
    };
    struct Triangle {
        std::array<int, 3> corner, next;  // next[i]: across the side opposite corner[i], or -1
    };
    std::vector<Point> points;  // the first four are the corners of a frame far outside
    std::vector<Triangle> all;
    int last = 0;

    int64_t turn(int a, int b, int c) const;  // positive when c lies to the left of a → b
    bool in_circle(const Triangle&, int p) const;
    int side_to(int triangle, int neighbour) const;
    void set(int triangle, std::array<int, 3> corner, std::array<int, 3> next);
    void relink(int triangle, int from, int to);
    void flip(int triangle, int side);
    void even_out(std::vector<int>& changed, int p);
    void cross(int a, int b);
};
