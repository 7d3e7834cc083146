/*
 * Models each kind of small gear as a mesh about its own origin. One function per kind strings
 * basic shapes together in a Batch, setting the colour before the shapes that bear it. Upright
 * parts go through Lathe, and parts set out on a circle go through `around`. A second group draws
 * most kinds again with few faces, to be seen from afar. The table ROWS pairs both functions with
 * a range and a shadow flag, in the order of the enum SmallGear. small_gear() walks the table and
 * lets model() run each function on a fresh Batch, so no kind inherits a colour from another.
 */
#include "scenes/ships/detail/small_gear.h"
#include "base/sim_math.h"
#include "engine/mesh/outlines.h"
#include "scenes/ships/slipway.h"
#include <array>

using glm::dvec3, glm::dmat3;
using namespace GearPaint;
using namespace Palette;

namespace {

constexpr Color PAINTED{1, 1, 1}, HOLE{0.02f, 0.02f, 0.025f};  // PAINTED: as the instance

// Upright parts about an axis: what one turns on a lathe.
struct Lathe {
    // Held by reference: a Lathe must not outlive the batch, and a colour set on the batch between
    // two calls holds for the next part turned.
    Batch& b;
    // Where the upright axis stands. It stays at the origin for most kinds, but a bitt has two
    // posts and a jack stands off to one side.
    double x = 0, z = 0;
    // Heights come first, then the radii at the lower and the upper end. Differs from cone() only
    // in the final false handed to cyl.
    void tube(double from, double to, double r0, double r1, int seg) const
    {
        b.cyl({x, from, z}, {x, to, z}, r0, r1, seg, false);
    }
    // An r1 of 0 means "as wide as r", so a disc can't taper to a point; cone() is there for that.
    void disc(double from, double to, double r, int seg, double r1 = 0) const
    {
        b.bcyl({x, from, z}, {x, to, z}, r, r1 > 0 ? r1 : r, seg, 0.025);
    }
    void cone(double from, double to, double r0, double r1, int seg) const
    {
        b.cyl({x, from, z}, {x, to, z}, r0, r1, seg);
    }
};

// Lies flat, with its axis upright. The two spokes are 1.9 r long and so end at 0.95 r, which is
// inside the rim while `tube` is more than 0.05 r: with r = 0.12 they reach 0.114, and the rim of
// 0.016 begins at 0.104.
void wheel(Batch& b, dvec3 at, double r, double tube, int seg = 10)
{
    b.torus(at, {0, 1, 0}, r, tube, seg, 4);
    b.box(at, {1.9 * r, 0.02, 0.03}), b.box(at, {0.03, 0.02, 1.9 * r});
}

// Places on a circle, `n` of them.
template <class F> void around(int n, double r, double first, F f)
{
    // Stops before the full turn, so the first place isn't given twice. With r = 1 the callback
    // gets plain cosines and sines and can scale them to an oval, as manhole() does.
    for (int k = 0; k < n; ++k) {
        double a = first + 2 * SimMath::PI * k / n;
        f(r * std::cos(a), r * std::sin(a));
    }
}

void bitt(Batch& b)
{
    b.col = IRON, b.bbox({0, 0.05, 0}, {0.86, 0.1, 2.12}, 0.03, dmat3(1), false);
    b.box({0, 0.27, 0}, {0.1, 0.34, 0.76});
    for (double z : {-0.6, 0.6}) {
        Lathe post{b, 0, z};
        post.tube(0.1, 0.17, 0.29, 0.225, 12), post.tube(0.17, 0.8, 0.225, 0.215, 12);
        // The head starts 0.01 below the post's upper end at 0.8, so no gap shows between them.
        post.disc(0.79, 0.91, 0.31, 12), b.ball({0, 0.91, z}, 0.2, 10, 2, 0, 0.9);
    }
    // A pale mark on the edge of the foot plate: the plate ends at x = 0.43 and the mark spans
    // 0.43 to 0.44.
    b.col = {0.85f, 0.85f, 0.82f}, b.box({0.435, 0.06, 0}, {0.01, 0.06, 0.5});
}

void panama(Batch& b)
{
    constexpr int N = 12;
    b.col = {0.12f, 0.13f, 0.14f}, b.bbox({0, 0, 0.11}, {1.4, 0.95, 0.3}, 0.05);
    // The block reaches from z = -0.04 to 0.26 and isn't pierced. The opening is a dark face at
    // -0.06 and another at 0.27, just outside the block, each framed by a lip.
    for (double z : {-0.1, 0.29}) {  // one looks into it from both sides
        std::vector<Ring> lip;
        Ring mouth;
        // The lip needs the thirteenth ring, which falls on the first and closes the loop; the
        // mouth takes only the twelve different points.
        for (int i = 0; i <= N; ++i) {
            double t = 2 * SimMath::PI * i / N;
            lip.push_back(circ({0.52 * std::cos(t), 0.3 * std::sin(t), z},
                {-0.52 * std::sin(t), 0.3 * std::cos(t), 0}, 0.11, 5));
            if (i < N) mouth.push_back({0.5 * std::cos(t), 0.28 * std::sin(t), z < 0 ? -0.06 : 0.27});
        }
        b.col = {0.17f, 0.18f, 0.19f}, b.loft(lip);
        // Only the sign of z matters for the direction: -0.1 turns the face forward, 0.29 turns it
        // aft.
        b.col = HOLE, b.cap(mouth, {0, 0, z});
    }
}

void roller(Batch& b)
{
    Lathe l{b};
    b.col = MACH_D, l.disc(0, 0.1, 0.4, 12), l.tube(0.1, 0.3, 0.24, 0.22, 10), l.disc(0.3, 0.38, 0.36, 12);
    b.col = MACH, l.tube(0.38, 0.8, 0.25, 0.25, 12);
    b.col = MACH_D, l.disc(0.8, 0.88, 0.36, 12), l.disc(0.88, 0.95, 0.17, 8, 0.14);
    // Bolt heads from y = 0.1, the top of the foot, to 0.14. At a radius of 0.32 they sit between
    // the pedestal (0.24) and the rim of the foot (0.4).
    around(6, 0.32, 0, [&](double x, double z) { b.box({x, 0.12, z}, {0.05, 0.04, 0.05}, dmat3(1), false); });
}

void ufair(Batch& b)
{
    b.col = MACH_D;
    for (double y : {0.23, 1.09}) b.bbox({0, y, 0}, {1.66, 0.24, 0.6}, 0.03);
    // The uprights fill the frame exactly: the lower beam ends at y = 0.35, the upper begins at
    // 0.97, and 0.66 ± 0.31 gives the same two heights.
    for (double x : {-0.7, 0.7}) b.bbox({x, 0.66, 0}, {0.26, 0.62, 0.6}, 0.03);
    b.box({0, 0.055, 0.05}, {1.5, 0.11, 0.45}, dmat3(1), false);
    b.col = MACH;
    // With a radius of 0.14 these two leave 0.51 to 0.81 open in height, and the upright pair
    // leaves 0.66 in width. Moving one roller changes the hole a rope seems to run through.
    for (double y : {0.37, 0.95}) b.cyl({-0.5, y, -0.05}, {0.5, y, -0.05}, 0.14, 0.14, 10);
    for (double x : {-0.47, 0.47}) b.cyl({x, 0.35, -0.05}, {x, 0.97, -0.05}, 0.14, 0.14, 10);
}

void vent(Batch& b)
{
    Lathe l{b};
    b.col = PAINTED, l.tube(0, 0.08, 0.5, 0.48, 12), l.tube(0.08, 1.36, 0.38, 0.38, 12);
    // The dark ring between the trunk and the head reads as the gap through which air passes. The
    // head begins at 1.48, so it overlaps the ring by 0.02.
    b.col = DARK, l.tube(1.36, 1.5, 0.4, 0.4, 12);
    b.col = PAINTED, l.disc(1.48, 1.72, 0.74, 14, 0.66), l.cone(1.72, 1.9, 0.62, 0.22, 14);
    b.box({0.44, 1.0, 0}, {0.16, 0.12, 0.2});
}

void gooseneck(Batch& b)
{
    Lathe l{b};
    b.col = PAINTED, l.tube(0, 0.06, 0.3, 0.28, 8), l.tube(0.06, 0.9, 0.17, 0.17, 8);
    std::vector<Ring> bend;
    for (int k = 0; k <= 6; ++k) {
        // Half a circle about (0.32, 0.9). At k = 0 the ring lies on top of the pipe and looks up,
        // at k = 3 it is at the crown, 1.22 high, and at k = 6 it is at x = 0.64 and looks down.
        // The second argument of circ is the tangent there, so the rings stand square to the bend.
        double a = SimMath::PI * k / 6;
        bend.push_back(circ({0.32 - 0.32 * std::cos(a), 0.9 + 0.32 * std::sin(a), 0},
            {std::sin(a), std::cos(a), 0}, 0.17, 8));
    }
    b.loft(bend), b.cyl({0.64, 0.9, 0}, {0.64, 0.62, 0}, 0.17, 0.23, 8);
    // The mouth is a dark face 0.005 below the spout's rim, turned downward. The spout hangs on
    // the +x side, which the yaw of an instance has to allow for.
    b.col = DARK, b.cap(circ({0.64, 0.615, 0}, {0, 1, 0}, 0.2, 8), {0, -1, 0});
}

void airpipe(Batch& b)
{
    Lathe l{b};
    b.col = PAINTED, l.tube(0, 0.04, 0.24, 0.22, 8), l.tube(0.04, 0.74, 0.12, 0.12, 8);
    l.disc(0.72, 0.78, 0.2, 10), l.disc(0.78, 1.04, 0.25, 10), l.cone(1.04, 1.12, 0.27, 0.16, 10);
    // Its radius is 0.258 against 0.25 for the head, so the band stands clear of the surface
    // instead of sharing it.
    b.col = DARK, l.tube(0.83, 0.95, 0.258, 0.258, 10);
}

void hydrant(Batch& b)
{
    Lathe l{b};
    b.col = FIRE, l.tube(0, 0.05, 0.14, 0.12, 8), l.tube(0.05, 0.66, 0.07, 0.07, 6);
    // The outlet leaves towards -z, and the brass coupling takes over exactly where it ends, at
    // -0.24.
    b.ball({0, 0.74, 0}, 0.12, 8, 4), b.cyl({0, 0.74, 0}, {0, 0.74, -0.24}, 0.065, 0.065, 6, false);
    l.tube(0.82, 0.98, 0.04, 0.04, 5);
    b.col = BRASS, b.cyl({0, 0.74, -0.24}, {0, 0.74, -0.33}, 0.085, 0.085, 8);
    b.col = DARK, wheel(b, {0, 0.98, 0}, 0.12, 0.016);
}

void hosebox(Batch& b)
{
    b.col = FIRE, b.bbox({0, 0.95, 0}, {0.62, 0.78, 0.3}, 0.03), b.box({0, 1.36, 0}, {0.68, 0.04, 0.36});
    for (double x : {-0.25, 0.25}) b.box({x, 0.28, 0.08}, {0.05, 0.56, 0.05}, dmat3(1), false);
    // The front of the box is at z = -0.15; the label reaches to -0.157 and so stays visible.
    b.col = {0.92f, 0.92f, 0.9f}, b.box({0, 1.12, -0.152}, {0.42, 0.12, 0.01});
    b.col = DARK, b.box({0.22, 0.9, -0.16}, {0.03, 0.14, 0.02});
}

// One looks ahead, the other aft, both down on the deck.
void flood(Batch& b)
{
    b.col = ENAMEL, b.box({0, 0.05, 0}, {1.1, 0.08, 0.12});
    for (double s : {-1.0, 1.0}) {
        // The tilt is applied first, in the lamp's own frame, and the half turn after it. The
        // other way round, the lamp that looks aft would point up.
        const dmat3 tilt = turn_y(s > 0 ? 0 : SimMath::PI) * turn_x(-28 * SimMath::DEG);
        const dvec3 head{0.42 * s, 0.26, 0};
        b.col = {0.22f, 0.23f, 0.24f}, b.bbox(head, {0.34, 0.3, 0.3}, 0.04, tilt);
        // The lens is carried by the same tilt and lies on the front of the housing, whose half
        // depth is 0.15.
        b.col = {0.85f, 0.86f, 0.8f}, b.box(head + tilt * dvec3(0, 0, -0.155), {0.28, 0.24, 0.01}, tilt);
        b.col = ENAMEL, b.box({0.42 * s, 0.1, 0}, {0.05, 0.12, 0.05});
    }
}

void cleat(Batch& b)
{
    // The body stands out from the coaming towards +x. Only the upper arm, from x = -0.09 to 0.17,
    // reaches back over the edge.
    b.col = {0.13f, 0.14f, 0.15f}, b.box({0.07, -0.2, 0}, {0.14, 0.18, 0.2});
    b.cyl({0.13, -0.3, 0}, {0.13, 0.26, 0}, 0.03, 0.03, 5, false);
    b.cyl({0.13, 0.17, 0}, {0.13, 0.23, 0}, 0.055, 0.055, 5), b.box({0.04, 0.28, 0}, {0.26, 0.05, 0.12});
    b.col = {0.55f, 0.12f, 0.08f}, b.box({0.13, 0.06, 0}, {0.09, 0.05, 0.09});
}

void jack(Batch& b)
{
    b.col = MACH_D, b.box({0.08, -0.05, 0}, {0.36, 0.1, 0.42});
    Lathe l{b, 0.16, 0};
    // The rod ends at 0.78, inside the pad, which spans 0.775 to 0.825.
    b.col = HYD, l.disc(0, 0.55, 0.13, 10), b.col = CHROME, l.tube(0.55, 0.78, 0.055, 0.055, 6);
    b.col = DARK, b.box({0.16, 0.8, 0}, {0.24, 0.05, 0.24});
    b.cyl({0.28, 0.12, 0.06}, {0.36, -0.1, 0.06}, 0.025, 0.025, 4, false);
}

void manhole(Batch& b)
{
    b.col = PAINTED;
    Ring low, high;
    // One pass fills both rings, so their points pair up for the loft: 0.42 by 0.3 at the deck,
    // 0.4 by 0.28 at the top.
    around(12, 1, 0, [&](double x, double z) {
        low.push_back({0.42 * x, 0, 0.3 * z}), high.push_back({0.4 * x, 0.05, 0.28 * z});
    });
    b.loft(std::array{low, high}, false, true);
    b.box({0, 0.07, 0}, {0.22, 0.02, 0.04});
    b.col = {0.6f, 0.6f, 0.6f};
    around(8, 1, 0.2, [&](double x, double z) {
        b.box({0.35 * x, 0.065, 0.24 * z}, {0.04, 0.03, 0.04}, dmat3(1), false);
    });
}

void pv(Batch& b)
{
    constexpr Color GREY{0.7f, 0.72f, 0.72f};
    Lathe l{b};
    b.col = GREY, l.tube(0, 0.06, 0.32, 0.3, 10), l.tube(0.06, 1.2, 0.15, 0.15, 8);
    l.disc(1.18, 1.26, 0.26, 10), l.disc(1.26, 1.72, 0.3, 10, 0.28);
    b.col = DARK, l.tube(1.72, 1.86, 0.3, 0.3, 10), b.col = GREY, l.cone(1.86, 2.06, 0.34, 0.12, 10);
    b.col = YELLOW_D, b.box({0.36, 1.5, 0}, {0.5, 0.05, 0.05}), b.ball({0.62, 1.5, 0}, 0.07, 6, 3);
}

void valve(Batch& b)
{
    b.col = STEEL;
    // Flanges on a pipe along z. Their outer faces are at ±0.32, the length light_valve() keeps
    // for its single barrel.
    for (double z : {-0.28, 0.28}) b.bcyl({0, 0, z - 0.04}, {0, 0, z + 0.04}, 0.46, 0.46, 12, 0.02);
    b.ball({}, 0.4, 10, 5), b.bbox({0, 0.55, 0}, {0.36, 0.36, 0.28}, 0.04);
    Lathe{b}.tube(0.72, 1.1, 0.05, 0.05, 5);
    b.col = {0.78f, 0.12f, 0.1f}, wheel(b, {0, 1.08, 0}, 0.32, 0.03, 12);
}

void tankhatch(Batch& b)
{
    Lathe l{b};
    b.col = {0.3f, 0.42f, 0.34f}, l.tube(0, 0.45, 0.62, 0.62, 14);
    b.col = {0.7f, 0.72f, 0.72f}, l.disc(0.45, 0.55, 0.72, 14), l.cone(0.55, 0.62, 0.6, 0.3, 14);
    b.col = DARK, b.box({0, 0.5, 0.78}, {0.5, 0.14, 0.14});
    // Starting at 22.5° puts no clamp on an axis, so the dark block at +z falls between two of
    // them.
    around(8, 0.76, 22.5 * SimMath::DEG, [&](double x, double z) { b.box({x, 0.44, z}, {0.1, 0.22, 0.1}); });
    b.col = ENAMEL, b.box({0, 0.64, -0.25}, {0.5, 0.05, 0.05});
}

void lifebuoy(Batch& b)
{
    b.col = ORANGE, b.torus({}, {0, 0, 1}, 0.31, 0.075, 16, 6);
    b.col = {0.95f, 0.95f, 0.93f};
    for (int k = 0; k < 4; ++k) {
        double a = (45 + 90 * k) * SimMath::DEG;
        // The ring's tube is 0.15 thick and the bands 0.165, so they wrap it with a little to
        // spare. Each is turned to lie across the ring at its own angle.
        b.box({0.31 * std::cos(a), 0.31 * std::sin(a), 0}, {0.165, 0.12, 0.165}, turn_z(a));
    }
    b.col = ENAMEL, b.box({0, 0.36, 0.1}, {0.12, 0.12, 0.12}), b.box({0, 0, 0.12}, {0.5, 0.06, 0.04});
}

void lashrod(Batch& b)
{
    // Exactly 1 high, because an instance stretches it to the length needed. The thicker piece
    // near the foot stretches too: at 5 m it spans 0.15 to 0.85 m.
    b.col = {0.62f, 0.6f, 0.5f}, b.cyl({}, {0, 1, 0}, 0.022, 0.022, 4, false);
    b.col = {0.85f, 0.7f, 0.12f}, b.cyl({0, 0.03, 0}, {0, 0.17, 0}, 0.05, 0.05, 4, false);
}

void reefer(Batch& b)
{
    b.col = {0.72f, 0.74f, 0.74f}, b.bbox({0, 0.6, 0}, {0.5, 0.6, 0.22}, 0.02);
    b.box({0, 0.15, 0}, {0.06, 0.3, 0.06}, dmat3(1), false);
    b.col = {0.1f, 0.55f, 0.2f}, b.box({-0.12, 0.8, -0.113}, {0.05, 0.05, 0.01});
    b.col = {0.75f, 0.1f, 0.08f}, b.box({0, 0.8, -0.113}, {0.05, 0.05, 0.01});
    b.col = DARK, b.box({0, 0.45, -0.115}, {0.36, 0.14, 0.02});
}

void gps(Batch& b)
{
    Lathe l{b};
    b.col = ENAMEL, l.tube(0, 0.55, 0.03, 0.03, 5), l.cone(0.55, 0.62, 0.12, 0.13, 8);
    // Only the upper half of the ball, as wide as the top of the cone it rests on.
    b.ball({0, 0.62, 0}, 0.13, 8, 3, 0, SimMath::PI / 2);
}

void whip(Batch& b)
{
    b.col = ENAMEL, Lathe{b}.cone(0, 0.3, 0.05, 0.04, 6), Lathe{b}.tube(0.3, 3.3, 0.018, 0.008, 4);
}

void hoop(Batch& b)
{
    std::vector<Ring> rings;
    for (int k = 0; k <= 8; ++k) {
        // Half a circle that bulges towards +z; the open side, where the ladder belongs, faces -z.
        double a = SimMath::PI * k / 8;
        rings.push_back(
            circ({0.4 * std::cos(a), 0, 0.4 * std::sin(a)}, {-std::sin(a), 0, std::cos(a)}, 0.022, 4));
    }
    b.col = PAINTED, b.loft(rings);
}

void lantern(Batch& b)
{
    Lathe l{b};
    b.col = DARK, l.cone(-0.3, -0.2, 0.2, 0.2, 10), l.cone(0.2, 0.3, 0.2, 0.14, 10);
    // Each bar is 0.42 high and reaches 0.01 into the plates above and below. The middle stays
    // empty for the light.
    around(3, 0.17, 0.5, [&](double x, double z) { b.box({x, 0, z}, {0.025, 0.42, 0.025}); });
}

// From afar: as high, as broad and as bright, of a few faces.
constexpr Color INK = hex(0x24292d), GREY = hex(0x919b9e);

void light_bitt(Batch& b)
{
    b.col = INK, b.box({0, 0.052, 0}, {0.86, 0.104, 2.12}, dmat3(1), false);
    for (double z : {-0.6, 0.6}) {
        // Slightly wider than the real post, since a prism of six sides looks thinner than one of
        // twelve. A change to the size of a full model has to be repeated in its light one, or the
        // gear jumps when the two are exchanged.
        Lathe{b, 0, z}.tube(0, 0.8, 0.239, 0.22, 6), Lathe{b, 0, z}.cone(0.8, 0.96, 0.316, 0.31, 6);
    }
}
void light_vent(Batch& b)
{
    b.col = PAINTED, Lathe{b}.tube(0, 1.49, 0.39, 0.38, 7), Lathe{b}.cone(1.48, 1.85, 0.74, 0.59, 8);
}
void light_airpipe(Batch& b)
{
    b.col = PAINTED, Lathe{b}.tube(0, 0.8, 0.136, 0.13, 5), Lathe{b}.cone(0.74, 1.1, 0.26, 0.24, 6);
}
void light_cleat(Batch& b)
{
    b.col = INK, b.box({0.1, 0, 0}, {0.12, 0.59, 0.14}, dmat3(1), false);
}
void light_hydrant(Batch& b)
{
    b.col = hex(0xb72715), Lathe{b}.cone(0, 0.94, 0.086, 0.11, 5);
    b.col = hex(0xc48432), b.bar({0, 0.74, 0}, {0, 0.74, -0.33}, 0.125);
}
void light_jack(Batch& b)
{
    b.col = hex(0x394860), Lathe{b, 0.16, 0}.cone(0, 0.81, 0.15, 0.108, 5);
}
void light_roller(Batch& b)
{
    b.col = hex(0x50585a), Lathe{b}.tube(0, 0.78, 0.33, 0.253, 7), Lathe{b}.cone(0.78, 0.93, 0.36, 0.36, 7);
}
void light_manhole(Batch& b)
{
    b.col = GREY, Lathe{b}.cone(0, 0.094, 0.39, 0.39, 7);
}
void light_gooseneck(Batch& b)
{
    // Three straight bars replace the bend. They overlap at the corners, so no notch opens there.
    b.col = PAINTED, b.bar({}, {0, 1.11, 0}, 0.23), b.bar({0, 1.04, 0}, {0.72, 1.04, 0}, 0.22);
    b.bar({0.62, 1.13, 0}, {0.62, 0.63, 0}, 0.23);
}
void light_tankhatch(Batch& b)
{
    b.col = hex(0x42644f), Lathe{b}.tube(0, 0.45, 0.62, 0.62, 8);
    b.col = GREY, Lathe{b}.cone(0.45, 0.6, 0.72, 0.66, 8);
}
void light_pv(Batch& b)
{
    b.col = PAINTED, Lathe{b}.tube(0, 1.22, 0.16, 0.15, 5), b.col = GREY,
    Lathe{b}.cone(1.2, 2.01, 0.3, 0.27, 6);
}
void light_valve(Batch& b)
{
    b.col = GREY, b.cyl({0, 0, -0.32}, {0, 0, 0.32}, 0.47, 0.47, 8),
    Lathe{b}.tube(0.36, 1.08, 0.19, 0.055, 6);
    b.col = hex(0xc62b18), Lathe{b}.cone(1.049, 1.11, 0.32, 0.32, 7);
}
void light_panama(Batch& b)
{
    b.col = hex(0x191e20), b.box({}, {1.37, 0.86, 0.29});
    b.col = hex(0x06080a), b.box({0, 0, -0.16}, {0.94, 0.52, 0.07});
}
void light_lashrod(Batch& b)
{
    b.col = hex(0xa49e80), b.cyl({}, {0, 1, 0}, 0.023, 0.023, 3, false);
}
void light_reefer(Batch& b)
{
    b.col = hex(0xa8b2af), b.box({0, 0.6, 0}, {0.5, 0.61, 0.24});
}

using Draw = void (*)(Batch&);

// Gives null for a null function, which SmallGearModel takes to mean that the full mesh serves
// from afar as well.
MeshPtr model(Draw draw)
{
    if (!draw) return nullptr;
    Batch b;
    // uvs is set before anything is drawn, so that it holds for the whole model.
    b.uvs = 1, draw(b);
    return mesh(b.data());
}

// One row a kind. A row is found by its position alone, and the assertion below the table checks
// the number of rows, not their order: a new kind goes to the same place in the enum and in the
// table.
struct Row {
    Draw full, light;
    float range;
    bool shadow;
};

// clang-format off
constexpr Row ROWS[] = {
    {bitt,      light_bitt,      RANGE_MID,  true},
    {panama,    light_panama,    RANGE_MID,  false},
    {roller,    light_roller,    RANGE_MID,  true},
    {ufair,     nullptr,         RANGE_MID,  true},
    {vent,      light_vent,      RANGE_MID,  true},
    {gooseneck, light_gooseneck, RANGE_MID,  true},
    {airpipe,   light_airpipe,   RANGE_NEAR, false},
    {hydrant,   light_hydrant,   RANGE_NEAR, false},
    {hosebox,   nullptr,         RANGE_NEAR, false},
    {flood,     nullptr,         RANGE_MID,  false},
    {cleat,     light_cleat,     RANGE_NEAR, false},
    {jack,      light_jack,      RANGE_NEAR, false},
    {manhole,   light_manhole,   RANGE_NEAR, false},
    {pv,        light_pv,        RANGE_MID,  true},
    {valve,     light_valve,     RANGE_NEAR, false},
    {tankhatch, light_tankhatch, RANGE_MID,  false},
    {lifebuoy,  nullptr,         RANGE_NEAR, false},
    {lashrod,   light_lashrod,   RANGE_NEAR, false},
    {reefer,    light_reefer,    RANGE_NEAR, false},
    {gps,       nullptr,         RANGE_NEAR, false},
    {whip,      nullptr,         RANGE_NEAR, false},
    {hoop,      nullptr,         RANGE_NEAR, false},
    {lantern,   nullptr,         RANGE_MID,  false},
};
// clang-format on
static_assert(std::size(ROWS) == size_t(SmallGear::COUNT));

}

// The index in the result is the value of the enum. Each call builds all the meshes anew, so the
// result is worth keeping.
std::vector<SmallGearModel> small_gear()
{
    std::vector<SmallGearModel> all;
    for (const Row& r : ROWS) all.push_back({model(r.full), model(r.light), r.range, r.shadow});
    return all;
}
