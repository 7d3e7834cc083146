// The room itself: floor, ceiling, linings, windows and doors, as seen from within.
#include "scenes/ships/wheelhouse/room.h"
#include "scenes/ships/wheelhouse/walls.h"

using glm::dvec3;
using namespace RoomSize;
using namespace RoomPaint;

namespace {

// In squares, for what light falls on it is kept at its corners.
void tiled(Batch& b, dvec3 corner, dvec3 u, dvec3 v, dvec3 normal, double pitch = 0.75)
{
    int n = std::max(1, int(length(u) / pitch + 0.5)), m = std::max(1, int(length(v) / pitch + 0.5));
    u /= n, v /= m;
    std::vector<uint32_t> at;
    for (int j = 0; j <= m; ++j)
        for (int i = 0; i <= n; ++i) at.push_back(b.vtx(corner + u * double(i) + v * double(j), normal));
    for (int j = 0; j < m; ++j)
        for (int i = 0; i < n; ++i) {
            size_t k = size_t(j * (n + 1) + i);
            b.quad_i(at[k], at[k + 1], at[k + size_t(n) + 2], at[k + size_t(n) + 1]);
        }
}

void lining(Room& r, const Wall& w)
{
    Batch& b = r.in;
    b.key = RoomRole::paint, b.col = LINING;
    dvec3 in = w.point(0, 0, 1) - w.point(0, 0, 0);
    for (Piece p : pieces(w)) {
        dvec3 corner = w.point(p.from, p.low, 0.11);
        tiled(b, corner, w.point(p.to, p.low, 0.11) - corner, {0, p.high - p.low, 0}, in);
    }
    b.col = TRIM;
    for (double c : w.windows) {  // reveals and a frame around them
        double h = w.high - w.low;
        for (double side : {-1.0, 1.0})
            b.bbox(w.point(c + side * (w.width / 2 + 0.015), (w.low + w.high) / 2, 0.06),
                w.size(0.05, h + 0.08, 0.14), 0.01);
        for (double y : {w.low - 0.015, w.high + 0.015})
            b.bbox(w.point(c, y, 0.06), w.size(w.width + 0.08, 0.05, 0.14), 0.01);
        r.glass.quad(w.point(c - w.width / 2, w.low, 0), w.point(c + w.width / 2, w.low, 0),
            w.point(c + w.width / 2, w.high, 0), w.point(c - w.width / 2, w.high, 0), in);
    }
}

void front(Room& r)
{
    Batch& b = r.in;
    const double slope = std::atan2(RAKE, HEAD - SILL), slant = std::hypot(RAKE, HEAD - SILL);
    const glm::dmat3 lean = turn_x(-slope);
    const dvec3 aft{0, 0, 1};
    b.key = RoomRole::paint, b.col = LINING;
    tiled(b, {-11.4, 0.05, 0.11}, {22.8, 0, 0}, {0, SILL - 0.05, 0}, aft);
    tiled(b, {-11.4, HEAD, -0.31}, {22.8, 0, 0}, {0, 0.3, 0}, aft);
    b.col = FRAME;
    for (int k = 0; k < 14; ++k) {  // the inner half of each mullion; the outer one is the ship's
        dvec3 middle{-11.375 + PANE * k, (SILL + HEAD) / 2, -RAKE / 2};
        b.box(middle + lean * dvec3(0, 0, 0.03), {0.1, slant + 0.04, 0.06}, lean);
    }
    b.bbox({0, 2.735, -0.355}, {WIDTH, 0.12, 0.12}, 0.01, lean);
    for (double x = -WIDTH / 2; x < WIDTH / 2 - 0.1; x += 2.3)  // the ledge under the glass
        b.box({x + 1.15, 1.18, 0.03}, {2.3, 0.06, 0.3});

    b.key = RoomRole::matte, b.col = {0.05f, 0.052f, 0.058f};
    for (int k = 0; k < 13; ++k) {  // rolled blinds
        double x = -11.375 + PANE * k;
        b.cyl({x + 0.07, 2.68, -0.29}, {x + PANE - 0.07, 2.68, -0.29}, 0.032, 0.032, 8);
    }
    const double x = WIDTH / 2;
    b.key = RoomRole::paint, b.col = LINING;
    for (double side : {-x + 0.04, x - 0.04})  // the side walls follow the leaning glass
        b.quad({side, SILL, 0}, {side, 3.02, 0}, {side, 3.02, -0.45}, {side, SILL, -0.05}, {-side, 0, 0});
    r.glass.quad({-x, SILL, -0.02}, {x, SILL, -0.02}, {x, HEAD, -0.02 - RAKE}, {-x, HEAD, -0.02 - RAKE}, aft);
}

// Where walls meet the floor.
void skirting(Room& r)
{
    Batch& b = r.in;
    b.key = RoomRole::matte, b.col = FRAME;
    const double x = WIDTH / 2 - 0.045;
    for (double z = 0.1; z < DEPTH - 0.2; z += 1.1)
        for (double side : {-x, x}) b.box({side, 0.11, z + 0.55}, {0.02, 0.1, 1.1});
    for (int i = 0; i < 14; ++i)
        for (double z : {0.12, DEPTH - 0.12})
            b.box({-11.4 + 22.8 * (i + 0.5) / 14, 0.11, z}, {22.8 / 14, 0.1, 0.02});
}

void side_door(Room& r, double side)
{
    Batch& b = r.in;
    double x = side * (WIDTH / 2 - 0.06);
    b.key = RoomRole::paint, b.col = TRIM;
    for (double z : {1.22, 2.28}) b.bbox({x, 1.08, z}, {0.05, 2.04, 0.07}, 0.012);
    b.bbox({x, 2.12, 1.75}, {0.05, 0.07, 1.13}, 0.012), b.bbox({x, 0.11, 1.75}, {0.05, 0.07, 1}, 0.012);
    b.col = {0.74f, 0.765f, 0.76f};  // the leaf, around its window
    b.box({x, 0.645, 1.75}, {0.05, 1.05, 0.99}), b.box({x, 2.035, 1.75}, {0.05, 0.11, 0.99});
    for (double z : {1.335, 2.165}) b.box({x, 1.575, z}, {0.05, 0.81, 0.16});
    b.key = RoomRole::metal, b.col = {0.55f, 0.56f, 0.57f};
    b.box({x - side * 0.03, 0.32, 1.75}, {0.01, 0.26, 0.92});
    for (double y : {0.4, 1.1, 1.85})
        b.cyl({x - side * 0.03, y - 0.06, 1.25}, {x - side * 0.03, y + 0.06, 1.25}, 0.014, 0.014, 8);
    Batch& f = r.fine;
    f.key = RoomRole::metal, f.col = CHROME;
    f.cyl({x, 1.05, 2.12}, {x - side * 0.06, 1.05, 2.12}, 0.016, 0.016, 8);
    f.bbox({x - side * 0.06, 1.05, 2.06}, {0.022, 0.022, 0.15}, 0.006);
}

void aft_door(Room& r)
{
    Batch& b = r.in;
    b.key = RoomRole::paint, b.col = {0.8f, 0.81f, 0.79f};
    b.bbox({0, 1.06, 8.875}, {0.84, 2, 0.035}, 0.01);
    b.col = TRIM;
    for (double x : {-0.45, 0.45}) b.bbox({x, 1.08, 8.875}, {0.06, 2.1, 0.05}, 0.01);
    b.bbox({0, 2.13, 8.875}, {0.96, 0.06, 0.05}, 0.01);
    r.fine.key = RoomRole::metal, r.fine.col = CHROME;
    r.fine.bbox({0.3, 1.05, 8.83}, {0.14, 0.022, 0.022}, 0.006);
}

void ceiling(Room& r)
{
    Batch& b = r.in;
    const dvec3 down{0, -1, 0};
    b.key = RoomRole::deckhead, b.col = DECKHEAD;
    tiled(b, {-11.45, 3.01, -0.4}, {22.9, 0, 0}, {0, 0, 9.35}, down);
    for (double x : {-7.3, -2.5, 2.5, 7.3})
        for (double z : {3.3, 5.5, 7.7}) {
            b.key = RoomRole::paint, b.col = {0.78f, 0.79f, 0.78f};
            b.bbox({x, 2.995, z}, {1.26, 0.035, 0.36}, 0.012);
            b.key = RoomRole::lamp, b.col = {1, 0.985f, 0.95f};
            b.quad({x - 0.58, 2.976, z - 0.13}, {x + 0.58, 2.976, z - 0.13}, {x + 0.58, 2.976, z + 0.13},
                {x - 0.58, 2.976, z + 0.13}, down);
        }
    b.key = RoomRole::metal, b.col = CHROME;
    for (double z : {2.75, 6.4}) {  // to hold on to in a seaway
        b.cyl({-3, 2.91, z}, {3, 2.91, z}, 0.016, 0.016, 8);
        for (double x : {-2.8, -0.95, 0.95, 2.8}) b.cyl({x, 2.91, z}, {x, 3.01, z}, 0.011, 0.011, 6, false);
    }
}

}

void envelope(Room& r)
{
    r.in.key = RoomRole::floor, r.in.col = FLOOR;
    tiled(r.in, {-11.5, 0.06, 0}, {WIDTH, 0, 0}, {0, 0, DEPTH}, {0, 1, 0}, 0.4);
    for (const Wall& w : walls()) lining(r, w);
    front(r), ceiling(r), skirting(r), aft_door(r);
    for (double side : {-1.0, 1.0}) side_door(r, side);
}
