#include "apps/datamake/makers.h"
#include "base/image.h"
#include "base/random.h"
#include <algorithm>
#include <cmath>
#include <vector>

// The roof of a wood as a seamless tile, 26 trees across: red and green its slopes east and south, blue how
// far up a place lies between the dark gaps and the tops, alpha how light the leaves of that tree are.
void make_woods(Making& making)
{
    constexpr int SIDE = 512, ACROSS = 26;
    constexpr double CELL = double(SIDE) / ACROSS;  // pixels
    struct Tree {
        double x, y, r, top, tone;
    };
    Random random(91);
    std::vector<Tree> trees(ACROSS * ACROSS);
    for (int i = 0; i < ACROSS * ACROSS; ++i) {
        double x = i % ACROSS + random.real(), y = int(i / ACROSS) + random.real();
        trees[i]
            = {x * CELL, y * CELL, random.real(0.5, 1.05) * CELL, random.real(0, 0.55) * CELL, random.real()};
    }
    std::vector<double> height(SIDE * SIDE);
    std::vector<uint8_t> tone(SIDE * SIDE);
    for (int j = 0; j < SIDE; ++j)
        for (int i = 0; i < SIDE; ++i) {
            double& h = height[j * SIDE + i];
            int cx = int(i / CELL), cy = int(j / CELL);
            for (int dy = -2; dy <= 2; ++dy)
                for (int dx = -2; dx <= 2; ++dx) {
                    int tx = (cx + dx + ACROSS) % ACROSS, ty = (cy + dy + ACROSS) % ACROSS;
                    const Tree& t = trees[ty * ACROSS + tx];
                    double x = t.x - i, y = t.y - j;
                    x -= SIDE * std::round(x / SIDE), y -= SIDE * std::round(y / SIDE);
                    double in = t.r * t.r - x * x - y * y;
                    if (in <= 0) continue;
                    double up = t.top + 0.9 * std::sqrt(in);
                    if (up > h) h = up, tone[j * SIDE + i] = uint8_t(255 * t.tone);
                }
        }
    Image tile(SIDE, SIDE, 4);
    auto byte = [](double v) { return uint8_t(std::clamp(v + 0.5, 0.0, 255.0)); };
    auto at = [&](int i, int j) { return height[(j & (SIDE - 1)) * SIDE + (i & (SIDE - 1))]; };
    for (int j = 0; j < SIDE; ++j)
        for (int i = 0; i < SIDE; ++i) {
            uint8_t* p = tile.at(i, j);
            p[0] = byte(127.5 + 42 * (at(i + 1, j) - at(i - 1, j)) / 2);
            p[1] = byte(127.5 + 42 * (at(i, j + 1) - at(i, j - 1)) / 2);
            p[2] = byte(255 * at(i, j) / (1.45 * CELL)), p[3] = tone[j * SIDE + i];
        }
    making.write("harbour/woods.png", png(tile));
}
