// What stands in the room besides its consoles.
#include "base/sim_math.h"
#include "engine/mesh/outlines.h"
#include "scenes/ships/wheelhouse/room.h"

using glm::dvec3;
using namespace RoomPaint;
using SimMath::DEG;

namespace {

Pose at(double x, double y, double z, double turned = 0)
{
    return {turn_y(turned), {x, y, z}};
}

// A pilot's chair, looking forward.
void chair(Batch& b, dvec3 place)
{
    constexpr Color STEEL{0.16f, 0.17f, 0.18f};
    b.xf.position = place;
    b.key = RoomRole::metal, b.col = {0.2f, 0.21f, 0.22f};
    b.bcyl({}, {0, 0.035, 0}, 0.3, 0.28, 20, 0.01);
    b.col = CHROME;
    b.cyl({0, 0.035, 0}, {0, 0.5, 0}, 0.045, 0.04, 10, false);
    b.torus({0, 0.27, 0}, {0, 1, 0}, 0.25, 0.012, 20, 5);
    for (double a : {90.0, 210.0, 330.0})
        b.cyl({0, 0.27, 0}, {0.25 * std::cos(a * DEG), 0.27, 0.25 * std::sin(a * DEG)}, 0.01, 0.01, 5, false);
    b.key = RoomRole::matte, b.col = STEEL;
    b.bbox({0, 0.515, 0}, {0.36, 0.05, 0.36}, 0.01);
    for (double x : {-0.285, 0.285}) b.bbox({x, 0.68, 0.08}, {0.035, 0.28, 0.06}, 0.01);
    for (double x : {-0.07, 0.07}) b.cyl({x, 1.2, 0.33}, {x, 1.42, 0.37}, 0.008, 0.008, 5, false);

    const glm::dmat3 back = turn_x(10 * DEG);  // it reclines
    b.key = RoomRole::leather, b.col = SEAT;
    b.bbox({0, 0.59, 0}, {0.52, 0.11, 0.5}, 0.04);
    b.cyl({-0.25, 0.585, -0.24}, {0.25, 0.585, -0.24}, 0.055, 0.055, 10);
    b.bbox({0, 0.96, 0.285}, {0.48, 0.64, 0.1}, 0.04, back);
    for (double x : {-0.215, 0.215}) b.bbox({x, 0.94, 0.235}, {0.08, 0.5, 0.08}, 0.03, back);
    for (double x : {-0.285, 0.285}) b.bbox({x, 0.83, 0.06}, {0.08, 0.05, 0.36}, 0.02);
    b.bbox({0, 1.43, 0.365}, {0.3, 0.17, 0.08}, 0.03, back);
    b.xf = {};
}

void binoculars(Batch& b, const Pose& place)
{
    constexpr Color BODY{0.05f, 0.055f, 0.06f}, CUP{0.02f, 0.022f, 0.025f};
    b.xf = place;
    for (double x : {-0.055, 0.055}) {  // objectives toward the windows
        auto ring = [&](double from, double to, double r0, double r1, Color c) {
            b.col = c, b.cyl({x, 0.04, from}, {x, 0.04, to}, r0, r1, 12);
        };
        b.key = RoomRole::matte;
        ring(-0.085, 0.06, 0.038, 0.036, BODY), ring(0.06, 0.1, 0.022, 0.024, BODY),
            ring(0.1, 0.12, 0.026, 0.026, CUP);
        b.key = RoomRole::metal, ring(-0.092, -0.086, 0.032, 0.032, {0.15f, 0.22f, 0.3f});
    }
    b.key = RoomRole::matte, b.col = BODY, b.bbox({0, 0.045, 0}, {0.05, 0.03, 0.09}, 0.008);
    b.col = {0.55f, 0.45f, 0.2f}, b.cyl({0, 0.068, -0.012}, {0, 0.068, 0.012}, 0.012, 0.012, 10);
    b.xf = {};
}

// Two handheld radios in their charger.
void radios(Room& r, const Pose& place)
{
    Batch& b = r.fine;
    b.xf = r.in.xf = place;
    b.key = RoomRole::matte, b.col = {0.09f, 0.095f, 0.1f}, b.bbox({0, 0.025, 0}, {0.2, 0.05, 0.11}, 0.01);
    for (double x : {-0.05, 0.05}) {
        b.col = {0.12f, 0.13f, 0.14f}, b.bbox({x, 0.12, 0}, {0.058, 0.14, 0.035}, 0.008);
        b.col = {0.18f, 0.2f, 0.22f}, b.box({x, 0.15, -0.018}, {0.042, 0.035, 0.003});
        b.col = {0.03f, 0.03f, 0.035f};
        b.cyl({x - 0.018, 0.19, 0}, {x - 0.018, 0.32, 0}, 0.006, 0.004, 6);
        b.cyl({x + 0.015, 0.19, 0}, {x + 0.015, 0.208, 0}, 0.008, 0.007, 8);
        b.key = RoomRole::lamp, b.col = {0.3f, 1, 0.4f}, b.box({x, 0.025, -0.0555}, {0.008, 0.006, 0.002});
        b.key = RoomRole::matte;
    }
    b.xf = r.in.xf = {};
}

void mug(Batch& b, const Pose& place)
{
    b.xf = place, b.key = RoomRole::paint, b.col = {0.93f, 0.93f, 0.91f};
    const dvec3 up{0, 1, 0};
    b.loft(std::array{circ({}, up, 0.041, 16), circ({0, 0.095, 0}, up, 0.043, 16),
        circ({0, 0.095, 0}, up, 0.039, 16), circ({0, 0.08, 0}, up, 0.038, 16)});
    b.torus({0.055, 0.05, 0}, {0, 0, 1}, 0.024, 0.005, 12, 5);
    b.col = {0.16f, 0.09f, 0.05f}, b.cap(circ({0, 0.08, 0}, up, 0.038, 16), up);
    b.xf = {};
}

void log_board(Batch& b, const Pose& place)
{
    b.xf = place, b.key = RoomRole::matte;
    b.col = {0.42f, 0.3f, 0.18f}, b.box({0, 0.004, 0}, {0.23, 0.008, 0.2635});
    b.col = {0.9f, 0.9f, 0.87f}, b.box({-0.005, 0.0085, 0.006}, {0.19, 0.002, 0.23});
    b.col = {0.85f, 0.65f, 0.15f}, b.cyl({0.103, 0.012, -0.07}, {0.1, 0.012, 0.08}, 0.0035, 0.0035, 6);
    b.key = RoomRole::metal, b.col = CHROME, b.bbox({0, 0.013, -0.118}, {0.1, 0.012, 0.024}, 0.004);
    b.xf = {};
}

void on_the_sill(Room& r)
{
    constexpr double Y = 1.21, Z = 0.03;
    binoculars(r.fine, at(-0.62, Y, Z, 0.25)), binoculars(r.fine, at(2.35, Y, Z, -0.18));
    radios(r, at(0.95, Y, Z)), mug(r.fine, at(1.22, Y, Z + 0.02)), log_board(r.fine, at(-1.05, Y, Z, -0.12));
}

void bookshelf(Batch& b)
{
    b.key = RoomRole::wood, b.col = TEAK;
    b.bbox({-1.12, 1.3, 0.1}, {0.2, 0.03, 1.1}, 0.008), b.bbox({-1.03, 1.34, 0.1}, {0.015, 0.05, 1.1}, 0.004);
    constexpr Color NAVY{0.1f, 0.16f, 0.32f},
        BINDINGS[] = {NAVY, {0.45f, 0.1f, 0.08f}, {0.12f, 0.3f, 0.2f}, {0.75f, 0.73f, 0.66f}, NAVY,
            {0.55f, 0.4f, 0.12f}, {0.1f, 0.1f, 0.11f}};
    b.key = RoomRole::matte;
    for (int k = 0; k < 12; ++k) {
        double h = 0.25 + 0.024 * (k % 3);
        b.col = BINDINGS[k % 7], b.bbox({-1.12, 1.315 + h / 2, -0.38 + 0.08 * k}, {0.17, h, 0.065}, 0.006);
    }
}

// In the port after corner, its drawers toward the bow.
void chart_table(Room& r)
{
    Batch &b = r.in, &f = r.fine;
    b.xf = f.xf = at(-10.12, 0.06, 8.18);
    b.key = RoomRole::matte, b.col = CON_D, b.box({0, 0.04, -0.03}, {2.3, 0.08, 1.04});
    b.col = CON_L, b.bbox({0, 0.47, 0}, {2.4, 0.78, 1.15}, 0.025);
    b.key = RoomRole::wood, b.col = TEAK, b.bbox({0, 0.885, 0}, {2.5, 0.05, 1.24}, 0.018);

    b.key = RoomRole::matte;
    auto sheet = [&](Color c, dvec3 middle, double w, double l) { b.col = c, b.box(middle, {w, 0.002, l}); };
    sheet({0.86f, 0.88f, 0.84f}, {-0.15, 0.913, -0.05}, 1.5, 0.95);
    sheet({0.7f, 0.8f, 0.84f}, {-0.35, 0.9155, -0.15}, 0.75, 0.5);
    b.col = {0.07f, 0.1f, 0.2f}, b.bbox({0.9, 0.93, 0.25}, {0.24, 0.035, 0.32}, 0.006, turn_y(0.2));
    b.col = {0.12f, 0.12f, 0.13f}, b.bbox({-0.2, 0.922, 0.22}, {0.46, 0.012, 0.07}, 0.003, turn_y(-0.3));
    for (double x : {-0.8, 0.0, 0.8})
        for (double y : {0.3, 0.62}) {
            b.col = {0.52f, 0.54f, 0.545f}, b.bbox({x, y, -0.578}, {0.74, 0.27, 0.02}, 0.006);
            f.key = RoomRole::metal, f.col = CHROME, f.bbox({x, y + 0.06, -0.6}, {0.16, 0.018, 0.022}, 0.005);
        }

    f.key = RoomRole::metal, f.col = {0.12f, 0.12f, 0.13f};  // a lamp over the chart
    const dvec3 foot{1, 0.91, -0.42}, elbow{1, 1.27, -0.36}, end{0.72, 1.33, -0.22};
    f.bcyl(foot, foot + dvec3(0, 0.025, 0), 0.07, 0.065, 14, 0.006);
    f.cyl(foot, elbow, 0.009, 0.009, 6), f.cyl(elbow, end, 0.009, 0.009, 6);
    f.cyl({0.7, 1.27, -0.21}, {0.72, 1.35, -0.22}, 0.085, 0.03, 14);
    f.key = RoomRole::lamp, f.col = {1, 0.95f, 0.85f},
    f.cap(circ({0.7, 1.268, -0.21}, {0, 1, 0}, 0.07, 14), {0, -1, 0});
    bookshelf(b);
    b.xf = f.xf = {};
}

void settee(Batch& b)
{
    b.key = RoomRole::leather, b.col = SEAT;
    for (double x : {-4.74, -4.0, -3.26}) {
        b.bbox({x, 0.46, 8.58}, {0.725, 0.14, 0.56}, 0.05);
        b.bbox({x, 0.82, 8.8}, {0.725, 0.56, 0.12}, 0.05, turn_x(8 * DEG));
    }
    b.key = RoomRole::matte, b.col = CON_L, b.bbox({-4, 0.225, 8.6}, {2.24, 0.33, 0.56}, 0.02);
}

void extinguisher(Batch& b, double side)
{
    b.xf = at(side * 11.36, 0, 2.62);
    b.key = RoomRole::paint, b.col = {0.7f, 0.07f, 0.05f};
    b.bcyl({0, 0.3, 0}, {0, 0.74, 0}, 0.075, 0.075, 14, 0.01),
        b.cyl({0, 0.74, 0}, {0, 0.79, 0}, 0.07, 0.025, 14);
    b.key = RoomRole::matte, b.col = {0.06f, 0.06f, 0.065f};
    b.cyl({0, 0.79, 0}, {0, 0.86, 0}, 0.022, 0.022, 8),
        b.bbox({-0.03 * side, 0.87, 0}, {0.11, 0.018, 0.025}, 0.005);
    b.cyl({-0.03 * side, 0.82, 0.02}, {-0.06 * side, 0.45, 0.075}, 0.011, 0.011, 6);
    b.xf = {};
}

}

void furniture(Room& r)
{
    for (double x : {-1.6, 1.6}) chair(r.in, {x, 0.06, 2.62});
    for (double side : {-1.0, 1.0}) extinguisher(r.in, side);
    on_the_sill(r), chart_table(r), settee(r.in);
}
