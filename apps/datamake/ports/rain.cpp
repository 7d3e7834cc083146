#include "apps/datamake/ports/rain.h"
#include "apps/datamake/ports/parallel.h"
#include "apps/datamake/ports/worn.h"

namespace {

constexpr double CUT = 0.45;  // how deep a step's rain cuts a slope that only itself drains to

class Slopes {
public:
    Slopes(const Field& coast, const std::function<double(dvec2)>& rise, Grid from)
        : h(std::move(from))
        , nx(h.nx)
        , n(int(h.values.size()))
        , land(n)
        , up(n)
        , drained(n)
        , down(n)
        , first(n + 1)
        , above(n)
        , order(n)
    {
        in_parallel(h.ny, [&](int j) {
            for (int i = 0; i < nx; i++) {
                int at = j * nx + i;
                dvec2 m = h.node(i, j);
                bool edge = i == 0 || j == 0 || i == nx - 1 || j == h.ny - 1;
                land[at] = !edge && coast.at(m) < 0;
                up[at] = land[at] ? float(rise(m)) : 0;
                if (!land[at]) h.values[at] = 0;
            }
        });
    }

    void rain()
    {
        find_ways_down();
        sort_upstream();
        std::fill(drained.begin(), drained.end(), 1.f);
        for (int k = n - 1; k >= 0; k--)
            if (int at = order[k]; down[at] != at) drained[down[at]] += drained[at];
        for (int at : order) {
            if (!land[at]) continue;
            double risen = h.values[at] + up[at];
            double cut = down[at] == at ? 0 : CUT * std::sqrt(drained[at]);
            h.values[at] = float((risen + cut * h.values[down[at]]) / (1 + cut));
        }
    }

    Grid h;

private:
    int nx, n;
    std::vector<char> land;
    std::vector<float> up, drained;
    std::vector<int> down, first, above, order;

    void find_ways_down()
    {
        const int step[] = {1, nx + 1, nx, nx - 1, -1, -nx - 1, -nx, -nx + 1};
        in_parallel(h.ny, [&](int j) {
            for (int at = j * nx; at < (j + 1) * nx; at++) {
                down[at] = at;
                if (!land[at]) continue;
                float steepest = 0;
                for (int k = 0; k < 8; k++) {
                    float fall = (h.values[at] - h.values[at + step[k]]) * (k & 1 ? 0.70710678f : 1);
                    if (fall > steepest) steepest = fall, down[at] = at + step[k];
                }
            }
        });
    }

    // From the mouths upward: each node comes after the one that it drains to.
    void sort_upstream()
    {
        std::fill(first.begin(), first.end(), 0);
        for (int at = 0; at < n; at++)
            if (down[at] != at) first[down[at] + 1]++;
        for (int at = 0; at < n; at++) first[at + 1] += first[at];
        std::vector<int> next(first.begin(), first.end() - 1);
        int count = 0;
        for (int at = 0; at < n; at++)
            if (down[at] != at)
                above[next[down[at]]++] = at;
            else
                order[count++] = at;
        for (int k = 0; k < count; k++)
            for (int a = first[order[k]]; a < first[order[k] + 1]; a++) order[count++] = above[a];
    }
};

}

Grid rained(const Field& coast, const std::function<double(dvec2)>& rise, uint32_t seed)
{
    Grid hills(coast.box(), 8 * coast.cell);
    for (int finer = 4; finer >= 1; finer /= 2) {
        Grid grid(coast.box(), finer * coast.cell);
        in_parallel(grid.ny, [&](int j) {
            for (int i = 0; i < grid.nx; i++) {
                dvec2 m = grid.node(i, j);
                // Uneven enough that the first brooks find no straight ways.
                grid(i, j) = float(std::max(0.0, hills.at(m) + 1.5 + worn(m * (2.0 / finer), seed + finer)));
            }
        });
        Slopes slopes(coast, rise, std::move(grid));
        for (int steps = finer == 1 ? 25 : 60; steps > 0; steps--) slopes.rain();
        hills = std::move(slopes.h);
    }
    return hills;
}
