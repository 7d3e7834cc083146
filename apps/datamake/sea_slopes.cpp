#include "apps/datamake/makers.h"
#include "base/noise.h"
#include "base/random.h"
#include "base/same_math.h"
#include <algorithm>
#include <cmath>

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

    Image foam = noise_image(Noise::cellular, SIDE, SIDE, 17, 24.0 / SIDE, 3);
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
