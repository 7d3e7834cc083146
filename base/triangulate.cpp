#include "base/triangulate.h"
#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

using glm::dvec2;

static double cross(dvec2 a, dvec2 b, dvec2 c)
{
    return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
}

double signed_area(std::span<const dvec2> outline)
{
    double sum = 0;
    for (size_t i = 2; i < outline.size(); ++i) sum += cross(outline[0], outline[i - 1], outline[i]);
    return sum / 2;
}

namespace {

// The outline as a ring of corners, counter-clockwise. Corners that bend outwards are cut off one by one.
struct Ring {
    struct Corner {
        dvec2 at;
        uint32_t index;
        int prev, next;
        bool hollow = false;  // bends inwards, is straight or turns back on itself
    };

    std::vector<Corner> corners;
    std::vector<std::vector<int>>
        cells;  // the hollow corners on a grid; only they can lie in a triangle's way
    dvec2 low, cell_size;
    int side = 1;

    int add(std::span<const dvec2> points, uint32_t first, bool reversed);
    void join(int outer, int hole);
    void splice(int outer, int hole);
    bool open(int i, dvec2 towards) const;
    void cut_in(int outer, int hole);
    bool hollow(int i) const;
    void fill_grid();
    int cell(double v, double from, double size) const
    {
        return std::clamp(int((v - from) / size), 0, side - 1);
    }
    bool blocks(int i, int ear) const;
    bool ear(int i) const;
};

// Adds a closed outline without its doubled points; -1 when nothing is left of it.
int Ring::add(std::span<const dvec2> points, uint32_t first, bool reversed)
{
    int start = int(corners.size()), n = int(points.size());
    for (int i = 0; i < n; ++i) {
        int from = reversed ? n - 1 - i : i;
        if (int(corners.size()) > start && corners.back().at == points[from]) continue;
        corners.push_back({points[from], first + from, 0, 0});
    }
    while (int(corners.size()) > start + 1 && corners.back().at == corners[start].at) corners.pop_back();
    int end = int(corners.size());
    if (end - start < 3) return corners.resize(start), -1;
    for (int i = start; i < end; ++i) {
        corners[i].prev = i == start ? end - 1 : i - 1;
        corners[i].next = i == end - 1 ? start : i + 1;
    }
    return start;
}

// Makes one ring of two by a slit there and back.
void Ring::join(int outer, int hole)
{
    int outer2 = int(corners.size()), hole2 = outer2 + 1;
    corners.push_back(corners[outer]);
    corners.push_back(corners[hole]);
    corners[corners[outer].next].prev = outer2;
    corners[corners[hole].prev].next = hole2;
    corners[outer].next = hole, corners[hole].prev = outer;
    corners[hole2].next = outer2, corners[outer2].prev = hole2;
}

// Puts a hole that touches the edge after `outer` into that edge.
void Ring::splice(int outer, int hole)
{
    int hole2 = int(corners.size()), after = corners[outer].next;
    corners.push_back(corners[hole]);
    corners[corners[hole].prev].next = hole2;
    corners[outer].next = hole, corners[hole].prev = outer;
    corners[hole2].next = after, corners[after].prev = hole2;
}

// Does a line from the corner to this point begin within the ring?
bool Ring::open(int i, dvec2 towards) const
{
    dvec2 before = corners[corners[i].prev].at, at = corners[i].at, after = corners[corners[i].next].at;
    bool left = cross(before, at, towards) >= 0, right = cross(at, after, towards) >= 0;
    return cross(before, at, after) > 0 ? left && right : left || right;
}

// A slit from the hole's easternmost corner to one that it sees in the east.
void Ring::cut_in(int outer, int hole)
{
    int m = hole;
    for (int i = corners[hole].next; i != hole; i = corners[i].next)
        if (corners[i].at.x > corners[m].at.x) m = i;
    dvec2 eye = corners[m].at, body = corners[corners[m].next].at, hit{HUGE_VAL, eye.y};
    int i = outer;
    do {  // a hole that touches the outline needs no slit
        int next = corners[i].next;
        dvec2 a = corners[i].at, b = corners[next].at;
        if (a == eye && open(i, body)) return join(i, m);
        if (cross(a, b, eye) == 0 && dot(a - eye, b - eye) < 0 && cross(a, b, body) > 0) return splice(i, m);
        i = next;
    } while (i != outer);
    int best = -1;
    do {  // the nearest edge due east that has the inside on its western side
        dvec2 a = corners[i].at, b = corners[corners[i].next].at;
        if (a.y <= eye.y && b.y >= eye.y && a.y != b.y) {
            double x = a.x + (eye.y - a.y) / (b.y - a.y) * (b.x - a.x);
            if (x >= eye.x && x < hit.x) hit.x = x, best = a.x > b.x ? i : corners[i].next;
        }
        i = corners[i].next;
    } while (i != outer);
    if (best < 0) return;  // the hole lies outside

    // A corner in the triangle eye, hit, best would stand in the way: then the one nearest to the line due
    // east.
    dvec2 p = corners[best].at;
    double least = HUGE_VAL, turn = p.y < eye.y ? -1 : 1;
    int seen = best;
    i = outer;
    do {
        dvec2 q = corners[i].at;
        bool inside = q.x >= eye.x && turn * cross(eye, hit, q) >= 0 && turn * cross(hit, p, q) >= 0
            && turn * cross(p, eye, q) >= 0;
        if (inside && q != eye && open(i, eye)) {
            double slope = std::abs(q.y - eye.y) / (q.x - eye.x);
            if (slope < least || (slope == least && q.x < corners[seen].at.x)) least = slope, seen = i;
        }
        i = corners[i].next;
    } while (i != outer);
    join(seen, m);
}

bool Ring::hollow(int i) const
{
    const Corner& c = corners[i];
    return cross(corners[c.prev].at, c.at, corners[c.next].at) <= 0;
}

void Ring::fill_grid()
{
    dvec2 high = low = corners[0].at;
    for (const Corner& c : corners) low = min(low, c.at), high = max(high, c.at);
    side = std::clamp(int(std::sqrt(double(corners.size()))), 1, 256);
    cell_size = max(high - low, dvec2(1e-300)) / double(side);
    cells.resize(size_t(side) * side);
    for (int i = 0; i < int(corners.size()); ++i) {
        if (!(corners[i].hollow = hollow(i))) continue;
        dvec2 p = corners[i].at;
        cells[size_t(cell(p.y, low.y, cell_size.y)) * side + cell(p.x, low.x, cell_size.x)].push_back(i);
    }
}

bool Ring::blocks(int i, int ear) const
{
    const Corner &c = corners[i], &tip = corners[ear];
    if (!c.hollow || i == tip.prev || i == tip.next) return false;
    dvec2 a = corners[tip.prev].at, b = tip.at, d = corners[tip.next].at, p = c.at;
    if (p == a || p == d) return false;
    if (p == b) {  // another part of the outline touches the tip: does it go into the triangle?
        dvec2 before = corners[c.prev].at, after = corners[c.next].at;
        if (before == d && after == a) return true;  // a slit there and back, with nothing between
        for (dvec2 q : {before, after})
            if (cross(a, b, q) > 0 && cross(b, d, q) > 0) return true;
        return false;
    }
    return cross(a, b, p) >= 0 && cross(b, d, p) >= 0 && cross(d, a, p) >= 0;
}

bool Ring::ear(int i) const
{
    const Corner& tip = corners[i];
    if (tip.hollow) return false;
    dvec2 a = corners[tip.prev].at, b = corners[tip.next].at;
    dvec2 from = min(min(a, b), tip.at), to = max(max(a, b), tip.at);
    int right = cell(to.x, low.x, cell_size.x), top = cell(to.y, low.y, cell_size.y);
    for (int y = cell(from.y, low.y, cell_size.y); y <= top; ++y)
        for (int x = cell(from.x, low.x, cell_size.x); x <= right; ++x)
            for (int other : cells[size_t(y) * side + x])
                if (blocks(other, i)) return false;
    return true;
}

}

std::vector<uint32_t> triangulate(std::span<const dvec2> points, std::span<const uint32_t> holes)
{
    std::vector<uint32_t> triangles;
    Ring ring;
    auto outline = points.first(holes.empty() ? points.size() : holes[0]);
    int outer = ring.add(outline, 0, signed_area(outline) < 0);
    if (outer < 0) return triangles;

    std::vector<std::pair<double, int>> slits;  // the easternmost hole first, so that no slit crosses another
    for (size_t i = 0; i < holes.size(); ++i) {
        size_t end = i + 1 < holes.size() ? holes[i + 1] : points.size();
        auto hole = points.subspan(holes[i], end - holes[i]);
        int start = ring.add(hole, holes[i], signed_area(hole) > 0);
        double east = -HUGE_VAL;
        for (dvec2 p : hole) east = std::max(east, p.x);
        if (start >= 0) slits.push_back({-east, start});
    }
    std::sort(slits.begin(), slits.end());
    for (auto [east, hole] : slits) ring.cut_in(outer, hole);

    ring.fill_grid();
    auto& corners = ring.corners;
    int left = 1;
    for (int i = corners[outer].next; i != outer; i = corners[i].next) ++left;
    triangles.reserve(size_t(left) * 3);
    int misses = 0;
    for (int i = outer; left > 2;) {
        auto [at, index, prev, next, hollow] = corners[i];
        double area = cross(corners[prev].at, at, corners[next].at);
        // After a round without an ear only straight corners and slits are left; after two, the outline
        // crosses itself.
        if (!ring.ear(i) && !(misses > left && area == 0) && misses <= 2 * left) {
            i = next, ++misses;
            continue;
        }
        if (area > 0) triangles.insert(triangles.end(), {corners[prev].index, index, corners[next].index});
        corners[prev].next = next, corners[next].prev = prev;
        for (int k : {prev, next})
            if (corners[k].hollow) corners[k].hollow = ring.hollow(k);
        i = corners[next].next;  // not its neighbour, or triangles become slivers
        --left, misses = 0;
    }
    return triangles;
}
