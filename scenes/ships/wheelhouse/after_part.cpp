// What one finds on every bridge behind the consoles: flags, plans, the curtain before the chart table,
// coffee.
#include "scenes/ships/wheelhouse/room.h"

using glm::dvec3;
using namespace RoomSize;
using namespace RoomPaint;

namespace {

// z grows aft, so everything here stands at WALL minus its own depth and faces -z.
constexpr double WALL = DEPTH - 0.11;  // its lining
constexpr Color PALE{0.86f, 0.87f, 0.84f}, NAVY{0.07f, 0.11f, 0.24f};

// A pigeonhole for each rolled flag.
void flag_locker(Batch& b, double x)
{
    constexpr int ACROSS = 6, HIGH = 4;
    constexpr double W = 1.5, H = 0.96, DEEP = 0.34, FOOT = 0.08;
    const double z = WALL - DEEP / 2, front = WALL - DEEP;
    b.key = RoomRole::wood, b.col = TEAK.dark(0.6), b.box({x, FOOT + H / 2, WALL - 0.01}, {W, H, 0.02});
    b.col = TEAK;
    // Both loops include the last index, as n cells need n + 1 boards: 7 uprights and 5 shelves
    // enclose 6 by 4 holes of 0.25 by 0.24 m.
    for (int i = 0; i <= ACROSS; ++i)
        b.box({x + W * (double(i) / ACROSS - 0.5), FOOT + H / 2, z}, {0.02, H, DEEP});
    for (int i = 0; i <= HIGH; ++i) b.box({x, FOOT + H * i / HIGH, z}, {W, 0.02, DEEP});
    b.bbox({x, FOOT + H + 0.025, z}, {W + 0.06, 0.035, DEEP + 0.03}, 0.008);

    constexpr Color BUNTING[] = {{0.62f, 0.07f, 0.06f}, {0.75f, 0.62f, 0.1f}, {0.08f, 0.16f, 0.42f}, PALE,
        {0.06f, 0.06f, 0.07f}, {0.62f, 0.07f, 0.06f}, PALE};
    b.key = RoomRole::matte;
    for (int i = 0; i < ACROSS; ++i)
        for (int j = 0; j < HIGH; ++j) {
            // Each roll lies 0.03 below the middle of its hole: 0.12 - 0.03 - 0.075 leaves 15 mm,
            // of which half the shelf's thickness takes 10, so it just clears the wood.
            dvec3 at{x + W * ((i + 0.5) / ACROSS - 0.5), FOOT + H * (j + 0.5) / HIGH - 0.03, front + 0.04};
            // The colours follow from the indices, without random numbers, so the locker looks the
            // same every time.
            b.col = BUNTING[(i * 3 + j * 5) % 7], b.cyl(at, at + dvec3(0, 0, 0.2), 0.075, 0.075, 7);
            // The tag stands 3 mm proud of the roll's end; in one plane the two faces would
            // flicker.
            b.col = BUNTING[(i * 5 + j * 2 + 3) % 7], b.box(at + dvec3(0, 0, -0.001), {0.05, 0.1, 0.004});
        }
}

// A sheet behind glass with what stands on it: a ship's plan, or columns of text.
void sheet(Batch& b, dvec3 middle, double w, double h, bool plan)
{
    // `middle.z` is not used: a sheet hangs on the lining, and the callers pass 0.
    double z = WALL - 0.012;
    b.key = RoomRole::matte, b.col = {0.2f, 0.21f, 0.22f},
    b.box({middle.x, middle.y, z}, {w + 0.05, h + 0.05, 0.02});
    auto patch = [&](Color c, double x, double y, double width, double high) {
        // x, y, width and high are shares of the sheet. The pale ground lies 1.5 mm before the
        // backing, and colours with red below 0.8 another 1 mm, so print stays in front of paper;
        // a print colour with more red would fall into the ground's plane.
        const dvec3 p{
            middle.x - w / 2 + x * w, middle.y - h / 2 + y * h, z - 0.0115 - (c.r < 0.8f ? 0.001 : 0)};
        const dvec3 u{width * w, 0, 0}, v{0, high * h, 0};
        b.col = c, b.quad(p, p + u, p + u + v, p + v, {0, 0, -1});
    };
    patch(PALE, 0, 0, 1, 1), patch(NAVY, 0.04, 0.88, plan ? 0.3 : 0.92, 0.06);
    for (int i = 0; i < 4; ++i) {
        double y = 0.12 + 0.19 * i;
        if (plan) {  // decks, one above the other
            patch({0.5f, 0.55f, 0.6f}, 0.06, y, 0.86 - 0.15 * i, 0.012),
                patch({0.5f, 0.55f, 0.6f}, 0.06, y + 0.11, 0.86 - 0.15 * i, 0.012);
            for (int k = 0; k < 5 - i; ++k)
                patch(k % 2 ? Color{0.7f, 0.1f, 0.08f} : Color{0.12f, 0.45f, 0.2f}, 0.12 + 0.15 * k, y + 0.04,
                    0.03, 0.04);
        } else {
            patch({0.45f, 0.46f, 0.48f}, 0.08, y, 0.36, 0.12),
                patch({0.62f, 0.63f, 0.65f}, 0.54, y, 0.38, 0.12);
        }
    }
}

// A cupboard with what keeps the watch awake.
void coffee(Batch& b, double x)
{
    const double z = WALL - 0.25;
    b.key = RoomRole::matte, b.col = CON_D, b.box({x, 0.1, z}, {1.1, 0.1, 0.44});
    b.col = CON_L, b.bbox({x, 0.5, z}, {1.16, 0.74, 0.48}, 0.015);
    b.key = RoomRole::wood, b.col = TEAK, b.bbox({x, 0.885, z}, {1.2, 0.035, 0.52}, 0.01);
    b.key = RoomRole::metal, b.col = CHROME;
    for (double u : {-0.06, 0.06}) b.box({x + u, 0.62, z - 0.25}, {0.018, 0.14, 0.02});
    // The worktop's upper face is at 0.885 + 0.0175 = 0.9025, so the flask and the mugs, set at
    // 0.9, sink in by 2.5 mm and show no gap.
    b.bcyl({x - 0.3, 0.9, z}, {x - 0.3, 1.12, z}, 0.085, 0.07, 14, 0.012);  // a flask
    b.key = RoomRole::matte, b.col = {0.03f, 0.03f, 0.035f},
    b.cyl({x - 0.3, 1.12, z}, {x - 0.3, 1.17, z}, 0.05, 0.04, 12);
    b.key = RoomRole::paint;
    for (int i = 0; i < 4; ++i) {
        b.col = i == 2 ? NAVY : PALE;
        dvec3 mug{x + 0.05 + 0.11 * i, 0.9, z + (i % 2 ? 0.05 : -0.04)};
        b.cyl(mug, mug + dvec3(0, 0.09, 0), 0.038, 0.04, 10);
    }
}

// Drawn at night, so that the chart can be lit: here it hangs at the end of its rail.
void curtain(Batch& b)
{
    constexpr double X = -8.55, TOP = 2.9, FOOT = 0.35;
    b.key = RoomRole::metal, b.col = CHROME;
    b.cyl({X, 2.93, 6.4}, {X, 2.93, WALL}, 0.012, 0.012, 6, false),
        b.cyl({-11.4, 2.93, 6.4}, {X, 2.93, 6.4}, 0.012, 0.012, 6, false);
    b.key = RoomRole::matte, b.col = {0.15f, 0.19f, 0.29f};
    constexpr int FOLDS = 7;
    for (double side : {1.0, -1.0})  // seen from both sides
        for (int i = 0; i < 2 * FOLDS; ++i) {
            auto at = [&](int k, double y) {
                // k moves the cloth forward and its parity swings it to either side, a zigzag. y <
                // 1 picks out the foot, which spreads by 1.12: over 14 steps it comes 1.18 m
                // forward, the top 1.05 m.
                return dvec3(X + (k % 2 ? 0.075 : -0.075), y, WALL - 0.05 - 0.075 * k * (y < 1 ? 1.12 : 1));
            };
            // The slant is fixed at 45 degrees, not taken from the panel; its sign follows the
            // fold, so neighbouring folds take the light differently.
            dvec3 n = glm::normalize(dvec3(side, 0, side * (i % 2 ? -1.0 : 1.0)));
            uint32_t v = b.vtx(at(i, FOOT), n);
            b.vtx(at(i + 1, FOOT), n), b.vtx(at(i + 1, TOP), n), b.vtx(at(i, TOP), n);
            b.quad_i(v, v + 1, v + 2, v + 3);
        }
}

}

// The batch keeps key and colour between calls, so each function called here sets both before it
// draws, and they can stand in any order.
void after_part(Room& r)
{
    Batch& b = r.fine;
    flag_locker(b, 2), coffee(b, -1.75), curtain(b);
    sheet(b, {3.9, 1.85, 0}, 0.95, 0.68, true), sheet(b, {-3.95, 1.85, 0}, 0.85, 0.62, true);
    sheet(b, {0.85, 1.75, 0}, 0.3, 0.42, false), sheet(b, {-0.85, 1.75, 0}, 0.3, 0.42, false);

    b.key = RoomRole::paint, b.col = {0.55f, 0.07f, 0.05f};  // fire alarms
    b.bbox({-7.75, 1.75, WALL - 0.06}, {0.5, 0.62, 0.12}, 0.012);
    b.key = RoomRole::matte, b.col = CON_D, b.box({-7.75, 1.8, WALL - 0.125}, {0.4, 0.36, 0.01});
    b.key = RoomRole::metal, b.col = CHROME,
    b.cyl({-7.75, 1.52, WALL - 0.12}, {-7.75, 1.52, WALL - 0.14}, 0.02, 0.02, 10);

    b.key = RoomRole::matte, b.col = {0.045f, 0.05f, 0.055f};  // where the helmsman stands
    // Mats 0.59 wide at a pitch of 0.6 leave joints of 1 cm.
    for (int i = 0; i < 4; ++i)
        b.box({-0.9 + 0.6 * i, 0.066, 2.95}, {0.59, 0.012, 0.85}, glm::dmat3(1), false);
}
