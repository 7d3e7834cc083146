// What the water mirrors of a city: a strip of texels in place of all its buildings.
#include "scenes/harbour/yard.h"
#include <algorithm>

using namespace SimMath;

namespace {

constexpr int TEXELS = 1024;
constexpr double TEXEL = 6, HIGHEST = 320;  // m
constexpr double DEEP = 1700, LEAST = 11;   // m from the line to what still counts, and its least height

struct Front {
    double top, middle, half;  // m
};

double dice(double v)
{
    return part(321.67 * std::sin(0.7172 * v + 3.41));
}

}

Skyline build_skyline(const Yard& y, dvec3 anchor, dvec2 normal)
{
    const dvec2 along{-normal.y, normal.x}, middle{anchor.x, anchor.z};
    std::vector<Front> fronts;
    for (auto& [square, boxes] : y.blocks.squares)
        for (const Instance& one : boxes.list) {
            auto flat = [&](int axis) { return dvec2(one.transform[axis].x, one.transform[axis].z); };
            const dvec2 off = flat(3) - middle;
            const double top = one.transform[3].y + one.transform[1].y / 2;
            if (top < LEAST || std::abs(dot(off, normal)) > DEEP) continue;
            fronts.push_back({top, dot(off, along),
                0.46 * (std::abs(dot(flat(0), along)) + std::abs(dot(flat(2), along)))});
        }
    std::ranges::sort(fronts, {}, &Front::top);

    Image strip(TEXELS, 1, 4);
    auto byte = [](double v) { return uint8_t(std::lround(255 * std::clamp(v, 0.0, 1.0))); };
    auto paint = [&](double from, double to, double top, double lit, double kind) {
        const int first = std::max(int(std::floor(TEXELS / 2 + from / TEXEL)), 0),
                  end = std::min(int(std::ceil(TEXELS / 2 + to / TEXEL)), TEXELS);
        for (int i = first; i < end; ++i) {
            const double lamps = lit * (0.19 + 0.81 * dice(17.43 * i));
            std::ranges::copy(
                std::array{byte(top / HIGHEST), byte(lamps), byte(kind), uint8_t(255)}, strip.at(i, 0));
        }
    };
    for (const Front& f : fronts)
        paint(f.middle - f.half, f.middle + f.half, f.top,
            0.26 + 0.55 * part(0.052 * f.top + 0.014 * f.middle), dice(f.middle));
    if (const dvec3* wheel = y.wheel.hub()) {
        const double at = dot(dvec2(wheel->x, wheel->z) - middle, along);
        for (double x = -Wheel::RADIUS; x < Wheel::RADIUS; x += TEXEL)
            paint(at + x, at + x + 1, wheel->y + std::sqrt(square(Wheel::RADIUS) - x * x), 0.76, 0.97);
    }
    Skyline s{std::make_shared<Texture>(std::move(strip)),
        {normal.x, normal.y, dot(middle, normal), dot(middle, along)}};
    s.strip->color = s.strip->repeat = false;
    return s;
}
