/*
 * Builds a triangulation point by point, then forces chosen sides into it, with tests in whole
 * decimetres so that they are exact. add finds the triangle under a new point, splits it and lets
 * even_out turn sides round it; join comes after the last add and turns whatever lies across its
 * way. Both rely on set, relink and flip to keep neighbours pointing at each other. Inside, points
 * are numbered 4 higher than callers see, behind the frame's corners.
 */
#include "apps/datamake/ports/delaunay.h"
#include <deque>

Delaunay::Delaunay(const Box& box)
{
    auto whole = [](double m) { return int64_t(std::floor(m * 10 + 0.5)); };
    Box far = box.grown(box.east - box.west + box.north - box.south);
    for (dvec2 p : {dvec2(far.west, far.south), dvec2(far.east, far.south), dvec2(far.east, far.north),
             dvec2(far.west, far.north)})
        points.push_back({whole(p.x), whole(p.y), 0});
    // The two triangles share the frame's diagonal from corner 0 to corner 2; -1 marks the sides
    // with nothing beyond.
    all.resize(2);
    set(0, {0, 1, 2}, {-1, 1, -1});
    set(1, {0, 2, 3}, {-1, -1, 0});
}

int64_t Delaunay::turn(int a, int b, int c) const
{
    auto &p = points[a], &q = points[b], &r = points[c];
    // Twice the signed area: (0,0), (10,0), (0,10) give 100, and 0 means that the three lie in
    // line.
    return (q.x - p.x) * (r.y - p.y) - (q.y - p.y) * (r.x - p.x);
}

bool Delaunay::in_circle(const Triangle& t, int p) const
{
    // A squared length times an area outgrows 64 bits: at 100 km, a million decimetres, each is
    // near 10^12 and the product near 10^24.
    __extension__ using Wide = __int128;
    int64_t x[3], y[3];
    Wide square[3];
    for (int i = 0; i < 3; i++) {
        x[i] = points[t.corner[i]].x - points[p].x, y[i] = points[t.corner[i]].y - points[p].y;
        square[i] = Wide(x[i]) * x[i] + Wide(y[i]) * y[i];
    }
    auto area = [&](int i, int k) { return Wide(x[i] * y[k] - x[k] * y[i]); };
    // Positive when p lies strictly inside, provided the corners run counter-clockwise. For (0,0),
    // (10,0), (0,10) the point (5,5) gives 5000, but (10,10), on the circle itself, gives 0, so
    // four points on one circle don't turn their diagonal back and forth.
    return square[0] * area(1, 2) + square[1] * area(2, 0) + square[2] * area(0, 1) > 0;
}

int Delaunay::side_to(int triangle, int neighbour) const
{
    // Answers 2 without a check when the first two don't match, so the triangles must really be
    // neighbours.
    auto& next = all[triangle].next;
    return next[0] == neighbour ? 0 : next[1] == neighbour ? 1 : 2;
}

void Delaunay::set(int triangle, std::array<int, 3> corner, std::array<int, 3> next)
{
    all[triangle] = {corner, next};
    // cross begins its walk round a point here, so this must name a triangle that still has the
    // point.
    for (int c : corner) points[c].triangle = triangle;
}

void Delaunay::relink(int triangle, int from, int to)
{
    if (triangle >= 0) all[triangle].next[side_to(triangle, from)] = to;
}

int Delaunay::add(dvec2 m)
{
    int p = int(points.size());
    points.push_back({int64_t(std::floor(m.x * 10 + 0.5)), int64_t(std::floor(m.y * 10 + 0.5)), 0});

    // Walks from where the last point was put, over the first side that has p on its right. p must
    // lie inside the frame, as there is no triangle beyond to step into.
    int t = last, on = -1;
    for (bool found = false; !found;) {
        found = true, on = -1;
        for (int i = 0; i < 3; i++) {
            int64_t left = turn(all[t].corner[(i + 1) % 3], all[t].corner[(i + 2) % 3], p);
            if (left == 0) on = i;
            if (left >= 0) continue;
            t = all[t].next[i], found = false;
            break;
        }
    }
    last = t;
    for (int c : all[t].corner)
        if (points[c].x == points[p].x && points[c].y == points[p].y) {
            points.pop_back();
            return c - 4;
        }

    // Copies, because the resize below may move the triangles and set overwrites this one.
    auto [corner, next] = all[t];
    std::vector<int> changed;
    if (on < 0) {  // inside: three triangles
        int u = int(all.size()), v = u + 1;
        all.resize(all.size() + 2);
        set(t, {p, corner[0], corner[1]}, {next[2], u, v});
        set(u, {p, corner[1], corner[2]}, {next[0], v, t});
        set(v, {p, corner[2], corner[0]}, {next[1], t, u});
        // t keeps the side to next[2], so only the other two neighbours must learn a new number.
        relink(next[0], t, u), relink(next[1], t, v);
        changed = {t, u, v};
    } else {  // on a side: two on either side of it
        // a faces the divided side b-c in t, and d faces it in o. The outer neighbours are named
        // by the sides they touch.
        int a = corner[on], b = corner[(on + 1) % 3], c = corner[(on + 2) % 3], o = next[on];
        int ab = next[(on + 2) % 3], ca = next[(on + 1) % 3], k = side_to(o, t);
        int d = all[o].corner[k], cd = all[o].next[(k + 2) % 3], db = all[o].next[(k + 1) % 3];
        // The neighbour's corners run d, c, b.
        int u = int(all.size()), v = u + 1;
        all.resize(all.size() + 2);
        set(t, {p, a, b}, {ab, v, u});
        set(u, {p, c, a}, {ca, t, o});
        set(o, {p, d, c}, {cd, u, v});
        set(v, {p, b, d}, {db, o, t});
        relink(ca, t, u), relink(db, o, v);
        changed = {t, u, o, v};
    }
    even_out(changed, p);
    return p - 4;
}

// Turns the side that a triangle shares with its neighbour: the quadrangle's other diagonal.
void Delaunay::flip(int t, int i)
{
    // p and q face the shared side a-b. Both triangle numbers are used again, and only the
    // neighbours across a-q and b-p change hands. The quadrangle must be convex, or the new
    // triangles would overlap.
    int u = all[t].next[i], k = side_to(u, t);
    int p = all[t].corner[i], a = all[t].corner[(i + 1) % 3], b = all[t].corner[(i + 2) % 3];
    int q = all[u].corner[k];
    int pa = all[t].next[(i + 2) % 3], bp = all[t].next[(i + 1) % 3];
    int qb = all[u].next[(k + 2) % 3], aq = all[u].next[(k + 1) % 3];
    set(t, {p, a, q}, {aq, u, pa});
    set(u, {p, q, b}, {qb, bp, t});
    relink(aq, u, t), relink(bp, t, u);
}

void Delaunay::even_out(std::vector<int>& changed, int p)
{
    // Each triangle here has p as a corner and is tested across the side facing p. A flip joins p
    // to one more point and brings two new sides to face it, so both triangles go back on the
    // pile.
    while (!changed.empty()) {
        int t = changed.back();
        changed.pop_back();
        auto& corner = all[t].corner;
        int i = corner[0] == p ? 0 : corner[1] == p ? 1 : 2, u = all[t].next[i];
        if (u < 0 || !in_circle(all[u], p)) continue;
        flip(t, i);
        changed.push_back(t), changed.push_back(u);
    }
}

void Delaunay::join(int a, int b)
{
    if (a != b) cross(a + 4, b + 4);
}

// Sides that cross the way from a to b are turned until none does (Sloan 1993). A point on the way parts it.
void Delaunay::cross(int a, int b)
{
    struct Side {
        int from, to;
    };
    // Pairs of points, right of the way first: a flip changes which triangle holds a side, but not
    // the side's ends.
    std::deque<Side> across;
    int t = points[a].triangle, i = 0;
    for (int first = t;;) {  // the triangle at a in which the way begins
        auto& c = all[t].corner;
        i = c[0] == a ? 0 : c[1] == a ? 1 : 2;
        int right = c[(i + 1) % 3], left = c[(i + 2) % 3];
        if (right == b || left == b) return;
        int64_t r = turn(a, b, right), l = turn(a, b, left);
        auto ahead = [&](int p) {
            return (points[p].x - points[a].x) * (points[b].x - points[a].x)
                + (points[p].y - points[a].y) * (points[b].y - points[a].y)
                > 0;
        };
        // The side from a to such a corner is there already, so only the rest of the way remains.
        // A corner in line but behind a doesn't count.
        for (int on : {right, left})
            if (turn(a, b, on) == 0 && ahead(on)) return cross(on, b);
        if (r < 0 && l > 0) break;
        t = all[t].next[(i + 1) % 3];
        if (t == first) return;
    }
    for (;;) {
        int right = all[t].corner[(i + 1) % 3], left = all[t].corner[(i + 2) % 3];
        across.push_back({right, left});
        int u = all[t].next[i], k = side_to(u, t), far = all[u].corner[k];
        if (far == b) break;
        int64_t side = turn(a, b, far);
        // Nothing has been turned yet, so both parts can start afresh.
        if (side == 0) {
            cross(a, far);
            return cross(far, b);
        }
        // On through the side that the way crosses: opposite the corner that stays behind.
        int behind = side > 0 ? left : right;
        i = all[u].corner[0] == behind ? 0 : all[u].corner[1] == behind ? 1 : 2;
        t = u;
    }
    while (!across.empty()) {
        auto [from, to] = across.front();
        across.pop_front();
        int hub = from > 3 ? from : to;  // the frame's corners have no full circle of triangles
        t = points[hub].triangle;
        auto has = [&](int triangle) {
            for (int k = 0; k < 3; k++)
                if (all[triangle].corner[k] == from && all[triangle].corner[(k + 1) % 3] == to) return k;
            return -1;
        };
        while (has(t) < 0) {
            auto& c = all[t].corner;
            int k = c[0] == hub ? 0 : c[1] == hub ? 1 : 2;
            t = all[t].next[(k + 1) % 3];
        }
        // Only the triangle on a's side has from and to in this order; i is its corner facing
        // them.
        i = (has(t) + 2) % 3;
        int u = all[t].next[i], p = all[t].corner[i], q = all[u].corner[side_to(u, t)];
        // A flip needs `from` strictly right of p-q and `to` strictly left. Otherwise the side
        // waits at the back until other flips have changed its quadrangle.
        if (turn(p, q, from) >= 0 || turn(p, q, to) <= 0) {  // not convex yet
            across.push_back({from, to});
            continue;
        }
        flip(t, i);
        if (p == a || p == b || q == a || q == b) continue;
        int64_t at_p = turn(a, b, p), at_q = turn(a, b, q);
        // A new side that still crosses the way waits its turn too, right end first, as has
        // expects.
        if ((at_p > 0) != (at_q > 0)) across.push_back(at_p < 0 ? Side{p, q} : Side{q, p});
    }
}

std::vector<std::array<int, 3>> Delaunay::triangles() const
{
    std::vector<std::array<int, 3>> found;
    for (auto& t : all)
        if (t.corner[0] > 3 && t.corner[1] > 3 && t.corner[2] > 3)
            found.push_back({t.corner[0] - 4, t.corner[1] - 4, t.corner[2] - 4});
    return found;
}
