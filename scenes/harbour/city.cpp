#include "base/hash.h"
#include "base/random.h"
#include "scenes/harbour/yard.h"

using namespace SimMath;

namespace {

constexpr Color PLAIN[] = {{0.78f, 0.76f, 0.72f}, {0.86f, 0.82f, 0.70f}, {0.55f, 0.62f, 0.70f},
    {0.66f, 0.50f, 0.40f}, {0.92f, 0.92f, 0.90f}, {0.45f, 0.47f, 0.50f}, {0.70f, 0.62f, 0.52f}};
constexpr Color GLASSY[]
    = {{0.50f, 0.60f, 0.70f}, {0.75f, 0.78f, 0.80f}, {0.40f, 0.48f, 0.55f}, {0.62f, 0.66f, 0.62f}};
constexpr double LOW = 12;  // m, of houses that the rest of a town hides from far out
constexpr Color PLANT{0.42f, 0.42f, 0.42f};

// What stands on the roof of a block: storeys set back, plant, masts. Returns how high, m.
double roof(Inst& boxes, Inst& small, Random& dice, dvec3 top, double h, double w, double d,
    const glm::dmat3& turned, Color c)
{
    auto box = [&](dvec3 off, dvec3 size, Color tint) {
        boxes.box(top + turned * off + dvec3(0, size.y / 2, 0), size, tint, turned);
    };
    if (h > 45) {
        double up = 5;
        if (dice.real() < 0.55) {
            up = dice.real(0.10, 0.22) * h;
            double f = dice.real(0.55, 0.75);
            box({}, {w * f, up, d * f}, c.dark(0.95));
            if (h > 120) {
                box({0, up, 0}, {w * f * 0.6, 0.08 * h, d * f * 0.6}, c.dark(0.9));
                up += 0.08 * h;
            }
        } else {
            box({}, {w * 0.6, 5, d * 0.5}, PLANT);
        }
        if (h > 100 && dice.real() < 0.5) {
            double mast = dice.real(12, 35);
            box({0, up, 0}, {1.4, mast, 1.4}, {0.60f, 0.60f, 0.62f});
            up += mast;
        }
        return up;
    }
    if (h > 9 && dice.real() < 0.6) {
        dvec3 size{dice.real(4, 8), dice.real(2.5, 4), dice.real(4, 7)};
        dvec3 off{dice.real(-0.25, 0.25) * w, 0, dice.real(-0.25, 0.25) * d};
        small.box(top + turned * off + dvec3(0, size.y / 2, 0), size,
            dice.real() < 0.5 ? Color{0.55f, 0.55f, 0.53f} : c.dark(0.85), turned);
    }
    return 0;
}

}

void build_city(Yard& y)
{
    const PortData& d = y.port.data;
    Random dice(fnv1a(y.port.id) + 7), lamps(fnv1a(y.port.id) + 8);
    for (CityBlock block : d.blocks) {
        block.h = y.district.roof(block);
        if (block.h <= 0) continue;
        Color c = block.h > 45 ? GLASSY[dice.range(0, 3)] : PLAIN[dice.range(0, 6)];
        c = c.dark(dice.real(0.86, 1.04));
        dvec3 base = y.at({block.x, block.y}, ashore(y.port.id, {block.x, block.y}, block.z));
        glm::dmat3 turned = turn_y(-block.rot);
        Inst& boxes = (block.h < LOW ? y.houses : y.blocks).at({block.x, block.y});
        boxes.box(base + dvec3(0, (block.h - 6) / 2, 0), {block.w, block.h + 6, block.d}, c, turned);
        double top = roof(boxes, y.roofs.at({block.x, block.y}), dice, base + dvec3(0, block.h, 0), block.h,
            block.w, block.d, turned, c);
        if (block.h > 90) y.warnings.push_back(base + dvec3(0, block.h + top + 0.5, 0));
        if (lamps.real() < 0.7) {
            int corner = lamps.range(0, 3);
            dvec3 off{
                (corner & 1 ? 1 : -1) * (block.w / 2 + 5), 9, (corner & 2 ? 1 : -1) * (block.d / 2 + 5)};
            y.streets.push_back(base + turned * off);
        }
    }
    if (!d.blocks.empty()) return;

    size_t n = std::min<size_t>(d.city_pts.size(), 1500);
    for (size_t i = 0; i < n; ++i) {
        const CityPoint& p = d.city_pts[7919 * i % d.city_pts.size()];
        double kind = dice.real(), h = dice.real(7, 26);
        if (kind < 0.10)
            h = dice.real(45, 110);
        else if (kind < 0.13)
            h = dice.real(110, 190);
        const double light = dice.real(0.85, 1.05);
        Color c = (h > 45 ? GLASSY[dice.range(0, 2)] : PLAIN[dice.range(0, 6)]).dark(light);
        double w = dice.real(12, 40), l = dice.real(12, 40);
        dvec3 base = y.at({p.x, p.y}, ashore(y.port.id, {p.x, p.y}, p.z));
        y.blocks.at({p.x, p.y})
            .box(base + dvec3(0, (h - 8) / 2, 0), {w, h + 8, l}, c, turn_y(dice.real(0, PI)));
    }
}
