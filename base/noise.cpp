#include "base/noise.h"
#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

using glm::dvec2;
using glm::ivec2;

static int wrap(int i, int period)
{
    if ((period & (period - 1)) == 0) return i & (period - 1);  // as most are, and much faster
    int r = i % period;
    return r < 0 ? r + period : r;
}

static uint32_t mix(uint32_t x, uint32_t y, uint32_t seed)
{
    uint32_t h = seed * 0x9e3779b9 ^ x * 0x85ebca6b ^ y * 0xc2b2ae35;
    h = (h ^ h >> 15) * 0x2c1b3c6d;
    h = (h ^ h >> 12) * 0x297a2d39;
    return h ^ h >> 15;
}

// One of sixteen unit vectors a cell, none along an axis.
static dvec2 gradient(int x, int y, ivec2 period, uint32_t seed)
{
    constexpr double c[]
        = {0.98078528040323045, 0.83146961230254524, 0.55557023301960222, 0.19509032201612827};
    uint32_t h = mix(uint32_t(wrap(x, period.x)), uint32_t(wrap(y, period.y)), seed);
    double a = c[h & 3], b = c[3 - (h & 3)];
    return {h & 4 ? -a : a, h & 8 ? -b : b};
}

static double perlin(dvec2 at, ivec2 period, uint32_t seed)
{
    dvec2 cell = floor(at), f = at - cell;
    dvec2 s = f * f * f * (f * (f * 6.0 - 15.0) + 10.0);
    int x = int(cell.x), y = int(cell.y);
    auto corner = [&](int i, int j) { return dot(gradient(x + i, y + j, period, seed), f - dvec2(i, j)); };
    double top = glm::mix(corner(0, 0), corner(1, 0), s.x),
           bottom = glm::mix(corner(0, 1), corner(1, 1), s.x);
    return glm::mix(top, bottom, s.y) * 1.41421356237;
}

// Rows of triangles, every other row shifted by half a cell, so that it repeats along both axes.
static double simplex(dvec2 at, ivec2 period, uint32_t seed)
{
    dvec2 skewed{at.x + at.y / 2, at.y}, cell = floor(skewed), f = skewed - cell;
    const dvec2 corners[] = {cell, cell + (f.x > f.y ? dvec2(1, 0) : dvec2(0, 1)), cell + 1.0};
    double sum = 0;
    for (dvec2 c : corners) {
        dvec2 place{c.x - c.y / 2, c.y}, to = at - place;
        double near = 0.8 - dot(to, to);
        if (near <= 0) continue;
        int twice = int(std::floor(place.x * 2 + 0.5));  // half cells
        near *= near;
        sum += near * near * dot(gradient(twice, int(c.y), {period.x * 2, period.y}, seed), to);
    }
    return sum * 10.9;
}

static double cellular(dvec2 at, ivec2 period, uint32_t seed)
{
    dvec2 cell = floor(at);
    double least = 9;
    for (int dy = -1; dy <= 1; ++dy)
        for (int dx = -1; dx <= 1; ++dx) {
            int x = int(cell.x) + dx, y = int(cell.y) + dy;
            uint32_t h = mix(uint32_t(wrap(x, period.x)), uint32_t(wrap(y, period.y)), seed);
            dvec2 to = dvec2(x, y) + dvec2(h & 0xffff, h >> 16) / 65536.0 - at;
            least = std::min(least, dot(to, to));
        }
    return std::sqrt(least);
}

double noise_at(Noise kind, dvec2 at, ivec2 period, uint32_t seed)
{
    switch (kind) {
    case Noise::perlin:
        return perlin(at, period, seed);
    case Noise::simplex:
        return simplex(at, period, seed);
    case Noise::cellular:
        break;
    }
    return cellular(at, period, seed);
}

Image noise_image(Noise kind, int width, int height, uint32_t seed, double frequency, int octaves)
{
    auto cells = [&](int pixels) { return std::max(int(std::floor(pixels * frequency + 0.5)), 1); };
    ivec2 period{cells(width), cells(height)};
    if (kind == Noise::simplex) period.y += period.y % 2;

    std::vector<double> sums(size_t(width) * height);
    double weight = 1;
    for (int octave = 0; octave < octaves; ++octave, weight /= 2, period *= 2)
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                dvec2 at{(x + 0.5) / width * period.x, (y + 0.5) / height * period.y};
                sums[size_t(y) * width + x] += weight * noise_at(kind, at, period, seed + uint32_t(octave));
            }

    Image image(width, height, 1);
    auto [low, high] = std::minmax_element(sums.begin(), sums.end());
    double from = *low, scale = 255 / std::max(*high - from, 1e-9);
    std::transform(sums.begin(), sums.end(), image.bytes.begin(),
        [&](double v) { return uint8_t((v - from) * scale + 0.5); });
    return image;
}
