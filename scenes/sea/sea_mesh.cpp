#include "scenes/sea/sea_scene.h"
#include <cmath>

// Cells grow with the distance, so that they look alike wherever they lie; those in the middle are even.
// Beyond `SHAPED` no wave stands out any more: there they may be wide.
constexpr double SHAPED = 1500, WIDE = 0.5;  // m; share of its distance

static std::vector<double> stations(int half, double cell, double reach)
{
    std::vector<double> at;
    double low = 0, high = 1;  // by which share of its distance a cell is wide
    for (int tries = 0; tries < 50; ++tries) {
        double share = (low + high) / 2;
        at = {0};
        while (int(at.size()) <= half)
            at.push_back(
                at.back() + std::max(cell, (at.back() < SHAPED ? share : std::max(share, WIDE)) * at.back()));
        (at.back() < reach ? low : high) = share;
    }
    return at;
}

MeshData sea_grid(int cells, double cell, double reach)
{
    return sea_grid(stations(cells / 2, cell, reach), true);
}

MeshData sea_grid(const std::vector<double>& at, bool outward)
{
    int half = int(at.size()) - 1, side = 2 * half + 1;
    auto place = [&](int i) { return i < half ? -at[size_t(half - i)] : at[size_t(i - half)]; };
    auto size = [&](int i) {
        size_t n = size_t(std::abs(i - half));
        return n < size_t(half) ? at[n + 1] - at[n] : at[n] - at[n - 1];
    };

    MeshData d;
    d.margin = 30;
    Surface& s = d.surface();
    for (int j = 0; j < side; ++j)
        for (int i = 0; i < side; ++i)
            s.vertices.push_back(
                {.position = {place(i), 0, place(j)}, .uv = {std::max(size(i), size(j)), 0}});
    for (int j = 0; j + 1 < side; ++j)
        for (int i = 0; i + 1 < side; ++i) {
            uint32_t a = uint32_t(j * side + i), b = a + 1, c = a + uint32_t(side), e = c + 1;
            if (outward && (i < half) == (j < half))
                for (uint32_t v : {a, b, e, a, e, c}) s.indices.push_back(v);
            else
                for (uint32_t v : {a, b, c, b, e, c}) s.indices.push_back(v);
        }
    return d;
}

MeshData sea_part(const MeshData& grid, glm::ivec2 from, glm::ivec2 to)
{
    const Surface& whole = grid.surfaces[0];
    const int side = int(std::lround(std::sqrt(double(whole.vertices.size())))), wide = to.x - from.x + 1;
    MeshData d;
    d.margin = grid.margin;
    Surface& s = d.surface();
    for (int j = from.y; j <= to.y; ++j) {
        const auto row = whole.vertices.begin() + j * side;
        s.vertices.insert(s.vertices.end(), row + from.x, row + to.x + 1);
    }
    for (int j = from.y; j < to.y; ++j)
        for (int i = 6 * (j * (side - 1) + from.x); i < 6 * (j * (side - 1) + to.x); ++i) {
            const int v = int(whole.indices[size_t(i)]);
            s.indices.push_back(uint32_t((v / side - from.y) * wide + v % side - from.x));
        }
    return d;
}
