#include "apps/datamake/makers.h"
#include "base/noise.h"
#include "base/random.h"
#include "base/same_math.h"
#include <algorithm>
#include <array>
#include <cmath>

// Each value becomes its rank: a threshold at 1 - c then covers the share c of the tile.
static void equalise(Image& grey)
{
    std::array<size_t, 257> below{};
    for (uint8_t v : grey.bytes) ++below[size_t(v) + 1];
    for (size_t i = 1; i < below.size(); ++i) below[i] += below[i - 1];
    for (uint8_t& v : grey.bytes)
        v = uint8_t((below[v] + below[size_t(v) + 1]) * 255 / (2 * grey.bytes.size()));
}

// Three clouds of soft noise, for whatever lies on the sea in patches.
void make_sea_patches(Making& making)
{
    constexpr int SIDE = 512;
    Image tile(SIDE, SIDE, 4, {0, 0, 0, 255});
    for (int c = 0; c < 3; ++c) {
        Image one = noise_image(Noise::perlin, SIDE, SIDE, uint32_t(71 + c), 4.0 / SIDE, 6);
        equalise(one);
        for (int i = 0; i < SIDE * SIDE; ++i) tile.bytes[size_t(i) * 4 + c] = one.bytes[size_t(i)];
    }
    making.write("sea/patches.png", png(tile));
}

// Wind ripples as a seamless tile: red and green their slopes, blue the squares of both, so that smaller
// copies still know how rough they are; alpha is the pattern in which foam breaks up.
void make_sea_slopes(Making& making)
{
    constexpr int SIDE = 512, WAVES = 120;
    constexpr double TURN = 6.283185307179586;
    std::vector<double> x(SIDE * SIDE), z(SIDE * SIDE);
    std::vector<double> cx(SIDE), sx(SIDE), cz(SIDE), sz(SIDE);
    Random random(61);
    for (int w = 0; w < WAVES; ++w) {
        double k = 3 * Same::pow(20, random.real());  // 3 to 60 waves across the tile
        double off = (random.real() + random.real() + random.real() - 1.5) * 1.3,
               phase = random.real() * TURN;
        int kx = int(std::round(k * Same::cos(off))), kz = int(std::round(k * Same::sin(off)));
        if (!kx && !kz) continue;
        for (int i = 0; i < SIDE; ++i) {
            double a = TURN * (kx * i % SIDE) / SIDE + phase, b = TURN * (kz * i % SIDE) / SIDE;
            cx[i] = Same::cos(a), sx[i] = Same::sin(a), cz[i] = Same::cos(b), sz[i] = Same::sin(b);
        }
        double length = std::sqrt(double(kx * kx + kz * kz)), ex = kx / length, ez = kz / length;
        for (int j = 0; j < SIDE; ++j)
            for (int i = 0; i < SIDE; ++i) {
                double slope = cx[i] * cz[j] - sx[i] * sz[j];
                x[j * SIDE + i] += slope * ex, z[j * SIDE + i] += slope * ez;
            }
    }
    double sum = 0;
    for (int i = 0; i < SIDE * SIDE; ++i) sum += x[i] * x[i] + z[i] * z[i];
    double deviation = std::sqrt(sum / (SIDE * SIDE));

    Image foam = noise_image(Noise::cellular, SIDE, SIDE, 17, 20.0 / SIDE, 4);
    equalise(foam);
    Image tile(SIDE, SIDE, 4);
    auto byte = [](double v) { return uint8_t(std::clamp(v + 0.5, 0.0, 255.0)); };
    for (int j = 0; j < SIDE; ++j)
        for (int i = 0; i < SIDE; ++i) {
            double a = x[j * SIDE + i] / deviation, b = z[j * SIDE + i] / deviation;
            uint8_t* p = tile.at(i, j);
            p[0] = byte(127.5 + 32 * a), p[1] = byte(127.5 + 32 * b), p[2] = byte(16 * (a * a + b * b));
            p[3] = foam.at(i, j)[0];
        }
    making.write("sea/slopes.png", png(tile));
}
