// A harbour tug at her berth, bow toward -z, y up from the water.
#include "scenes/harbour/yard.h"

using Key = HarbourLooks;

namespace {

constexpr double HALF = 5.6, LONG = 28;  // m: half her beam, her length
constexpr Color NAVY{0.07f, 0.15f, 0.30f}, ENAMEL{0.92f, 0.92f, 0.90f}, RUBBER{0.045f, 0.045f, 0.05f},
    GLASS{0.05f, 0.07f, 0.09f}, DECK{0.36f, 0.16f, 0.12f};

// The deck's edge, `grown` times as wide, `up` over the deck that rises toward the bow.
Ring outline(double grown, double up, double sheer = 1)
{
    Ring ring;
    constexpr int POINTS = 28;
    for (int i = 0; i < POINTS; ++i) {
        const double a = 2 * SimMath::PI * i / POINTS, c = std::cos(a), s = std::sin(a);
        auto squared = [](double v, double by) { return std::copysign(std::pow(std::abs(v), by), v); };
        const double z = -squared(c, c > 0 ? 0.9 : 0.4) * LONG / 2;
        const double bow = std::max(-z / (LONG / 2), 0.0);
        ring.push_back(
            {squared(s, c > 0 ? 0.75 : 0.4) * HALF * grown, up + sheer * (1.6 + 1.7 * bow * bow), z * grown});
    }
    return ring;
}

// A storey with windows round it when `glass` is their height.
void storey(Batch& b, dvec3 foot, dvec3 size, double glass = 0)
{
    b.col = ENAMEL, b.bbox(foot + dvec3(0, size.y / 2, 0), size, 0.25);
    if (glass <= 0) return;
    b.col = GLASS, b.box(foot + dvec3(0, 0.62 * size.y, 0), {size.x + 0.06, glass, size.z - 0.9});
    b.box(foot + dvec3(0, 0.62 * size.y, 0), {size.x - 0.9, glass, size.z + 0.06});
}

}

void moored_tug(Shape& s)
{
    Batch &b = s.body, &d = s.parts;
    b.col = NAVY;
    const Ring keel = outline(0.82, -1.5, 0), water = outline(0.94, 0, 0), edge = outline(1, 0);
    b.loft(std::vector{keel, water, edge});
    b.col = RUBBER;
    b.loft(std::vector{outline(1.0, -0.75), outline(1.06, -0.65), outline(1.06, -0.1), outline(1, 0)});
    b.col = ENAMEL, b.loft(std::vector{outline(1, 0), outline(0.98, 0.75)});  // bulwark, from outside
    b.loft(std::vector{outline(0.95, 0.75), outline(0.98, 0.75)});            // its rail
    b.col = DECK, b.cap(outline(0.97, 0.05, 0.9), {0, 1, 0});

    storey(b, {0, 1.8, -1}, {7.4, 2.5, 11});
    storey(b, {0, 4.3, -2.6}, {5.8, 1.9, 6});
    storey(b, {0, 6.2, -2.8}, {5.4, 2.6, 4.6}, 1.25);
    b.col = NAVY, b.bbox({0, 8.9, -2.8}, {6, 0.25, 5.2}, 0.1);
    b.col = ENAMEL, b.cyl({0, 9, -1.8}, {0, 15.5, -1.8}, 0.16, 0.08, 6, false);
    for (double y : {11.4, 13.4}) b.box({0, y, -1.8}, {2.4, 0.1, 0.12});
    for (double x : {-2.8, 2.8}) {
        b.col = NAVY, b.bbox({x, 5.9, 2.6}, {1.1, 3.4, 1.7}, 0.2);
        b.col = RUBBER, b.box({x, 7.75, 2.6}, {0.95, 0.4, 1.5});
    }

    d.col = {0.62f, 0.10f, 0.08f}, d.cyl({-1.5, 3.4, -8.6}, {1.5, 3.4, -8.6}, 0.8, 0.8, 12);
    d.col = {0.12f, 0.12f, 0.13f}, d.box({0, 3.1, 9}, {3, 0.3, 0.35});
    for (double x : {-1.7, 1.7}) d.box({x, 3.1, -8.6}, {0.2, 1.9, 1.7});
    for (double x : {-0.9, 0.9}) d.box({x, 2.4, 9}, {0.4, 1.4, 0.4});
    d.col = RUBBER;
    for (double z = -6; z <= 10; z += 4)
        for (double x : {-HALF - 0.35, HALF + 0.35}) d.torus({x, 0.7, z}, {1, 0, 0}, 0.55, 0.2, 10, 5);
    // the quay is on her port side
    for (double z : {-12.5, 12.0}) {
        const dvec3 bitt{-9.4, DECK_Y, z};
        d.key = Key::paint, d.col = {0.86f, 0.67f, 0.10f};
        d.cyl(bitt, bitt + dvec3(0, 0.6, 0), 0.25, 0.3, 8);
        d.key = Key::wire, d.col = {0.75f, 0.72f, 0.62f};
        d.line({-4.4, 3.1, 0.75 * z}, bitt + dvec3(0, 0.4, 0), 0.08);
    }
    d.key = Key::paint;
}
