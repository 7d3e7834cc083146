#include "apps/datamake/ports/worn.h"
#include "base/noise.h"
#include <algorithm>
#include <cmath>

namespace {

double noise(dvec2 at, uint32_t seed)
{
    return noise_at(Noise::perlin, at, {1 << 20, 1 << 20}, seed);
}

}

double worn(dvec2 m, uint32_t seed)
{
    dvec2 p = m + 900.0 * dvec2(noise(m / 5300.0, seed), noise(m / 5300.0, seed + 1));
    double sum = 0, weight = 1, length = 2300;
    for (uint32_t octave = 2; octave < 8; octave++) {
        p = {0.6 * p.x - 0.8 * p.y, 0.8 * p.x + 0.6 * p.y};
        sum += weight * noise(p / length, seed + octave);
        weight *= 0.6, length /= 2;
    }
    return sum / 0.42;
}

double slow(dvec2 m, double length, uint32_t seed)
{
    return std::clamp(0.5 + 0.9 * noise(m / length, seed), 0.0, 1.0);
}

double grain(int i, int j, uint32_t seed)
{
    uint32_t h = uint32_t(i) * 0x85ebca6b ^ uint32_t(j) * 0xc2b2ae35 ^ seed * 0x9e3779b9;
    h = (h ^ h >> 15) * 0x2c1b3c6d;
    h = (h ^ h >> 12) * 0x297a2d39;
    return double(h >> 8 & 0xffff) / 65536;
}

double ramp(double a, double b, double x)
{
    double t = std::clamp((x - a) / (b - a), 0.0, 1.0);
    return t * t * (3 - 2 * t);
}

double soft_min(double a, double b, double k)
{
    double h = std::max(k - std::abs(a - b), 0.0) / k;
    return std::min(a, b) - h * h * k / 4;
}

double soft_max(double a, double b, double k)
{
    return -soft_min(-a, -b, k);
}
