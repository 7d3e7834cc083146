/*
 * Grows hills by many small steps of uplift and stream erosion, on a wide grid first and then on
 * finer ones. A Slopes takes over one grid, and each call of rain finds the ways down, sorts the
 * nodes from the mouths upward, gathers the drainage from the top down and solves the heights from
 * the bottom up. Only the heights in h carry over from step to step; the last ones are sampled to
 * start the next finer grid.
 */
#include "apps/datamake/ports/rain.h"
#include "apps/datamake/ports/parallel.h"
#include "apps/datamake/ports/worn.h"

namespace {

constexpr double CUT = 0.45;  // how deep a step's rain cuts a slope that only itself drains to

class Slopes {
public:
    Slopes(const Field& coast, const std::function<double(dvec2)>& rise, Grid from, uint32_t seed)
        : h(std::move(from))
        , nx(h.nx)
        , n(int(h.values.size()))
        , land(n)
        , up(n)
        , drained(n)
        , reach(n, 1)
        , aside(n)
        , down(n)
        , first(n + 1)
        , above(n)
        , order(n)
    {
        in_parallel(h.ny, [&](int j) {
            for (int i = 0; i < nx; i++) {
                int at = j * nx + i;
                dvec2 m = h.node(i, j);
                // The rim counts as sea even where there is land, so that find_ways_down can look
                // at all eight neighbours without leaving the grid.
                bool edge = i == 0 || j == 0 || i == nx - 1 || j == h.ny - 1;
                land[at] = !edge && coast.at(m) < 0;
                up[at] = land[at] ? float(rise(m)) : 0;
                aside[at] = {float(0.8 * grain(i, j, seed) - 0.4), float(0.8 * grain(i, j, seed + 1) - 0.4)};
                if (!land[at]) h.values[at] = 0;
            }
        });
    }

    void rain()
    {
        find_ways_down();
        sort_upstream();
        for (int k = 0; k < count; k++) drained[order[k]] = 1;
        // Backwards, whatever drains into a node has its own sum complete before it is passed on.
        for (int k = count - 1; k >= 0; k--)
            if (int at = order[k]; down[at] != at) drained[down[at]] += drained[at];
        for (int k = 0; k < count; k++) {
            int at = order[k];
            if (!land[at]) continue;
            double risen = h.values[at] + up[at];
            // A node without a way down isn't cut; it just rises.
            double cut = down[at] == at ? 0 : CUT * std::sqrt(drained[at]) / reach[at];
            // The node below already has its new height, so this solves the step implicitly: the
            // result lies between risen and the height below, however large cut is. With 4 nodes
            // drained, reach 1, risen 10 and 0 below, cut is 0.9 and the height 10 / 1.9 = 5.3.
            h.values[at] = float((risen + cut * h.values[down[at]]) / (1 + cut));
        }
    }

    Grid h;

private:
    int nx, n, count = 0;  // nodes: in a row, all, and those on land or at its edge
    // Chars, because threads fill neighbouring nodes at once and the packed bits of a vector<bool>
    // would share bytes.
    std::vector<char> land;
    std::vector<float> up, drained;
    std::vector<float> reach;      // cells to the node below
    std::vector<glm::vec2> aside;  // cells: nodes stand unevenly, or brooks would run along the grid
    std::vector<int> down, first, above, order;

    void find_ways_down()
    {
        constexpr int X[] = {1, 1, 0, -1, -1, -1, 0, 1}, Y[] = {0, 1, 1, 1, 0, -1, -1, -1};
        in_parallel(h.ny, [&](int j) {
            for (int at = j * nx; at < (j + 1) * nx; at++) {
                // Pointing to itself means no way down: sea, or a pit on land.
                down[at] = at;
                if (!land[at]) continue;
                float steepest = 0;
                for (int k = 0; k < 8; k++) {
                    int to = at + Y[k] * nx + X[k];
                    float fall = h.values[at] - h.values[to];
                    if (fall <= 0) continue;
                    glm::vec2 way = glm::vec2(X[k], Y[k]) + aside[to] - aside[at];
                    float far = std::sqrt(way.x * way.x + way.y * way.y);
                    if (fall > steepest * far) steepest = fall / far, down[at] = to, reach[at] = far;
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
        // Now the nodes that drain straight into b stand in above from first[b] up to, but
        // without, first[b + 1].
        for (int at = 0; at < n; at++) first[at + 1] += first[at];
        std::vector<int> next(first.begin(), first.end() - 1);
        count = 0;
        // Mouths and pits start the order. Sea that nothing drains to is left out, so count can
        // stay below n.
        for (int at = 0; at < n; at++)
            if (down[at] != at)
                above[next[down[at]]++] = at;
            else if (land[at] || first[at + 1] > first[at])
                order[count++] = at;
        // The order is also the queue: count grows while the loop runs, until no node has anything
        // above it left to add.
        for (int k = 0; k < count; k++)
            for (int a = first[order[k]]; a < first[order[k] + 1]; a++) order[count++] = above[a];
    }
};

}

Grid rained(const Field& coast, const std::function<double(dvec2)>& rise, uint32_t seed)
{
    // At first the ground only rises away from the sea, so that every brook finds its way there.
    Grid hills = coast;
    // Distances are negative on land: 500 m inland starts at 10, the sea at 0.
    for (float& v : hills.values) v = std::max(0.f, v * -0.02f);
    for (int finer = 4; finer >= 1; finer /= 2) {
        Grid grid(coast.box(), finer * coast.cell);
        in_parallel(grid.ny, [&](int j) {
            for (int i = 0; i < grid.nx; i++) {
                dvec2 m = grid.node(i, j);
                // Uneven, or the brooks would run straight.
                grid(i, j) = float(hills.at(m) * (1 + 0.06 * worn(m * (2.0 / finer), seed + finer)));
            }
        });
        Slopes slopes(coast, rise, std::move(grid), seed + finer);
        // 224, 56 and 14 steps: a grid twice as fine has about four times the nodes and gets a
        // quarter of the steps, so each costs about the same.
        for (int steps = 14 * finer * finer; steps > 0; steps--) slopes.rain();
        hills = std::move(slopes.h);
    }
    return hills;
}
