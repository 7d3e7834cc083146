#include "sim/port/depth_grid.h"
#include <algorithm>

// The last cell ends a thousandth of a cell early, so that node i + 1 always exists. What is no number lies
// in the first.
DepthGrid::Place DepthGrid::place(dvec2 m) const
{
    const auto within = [](double f, int nodes) { return f > 0 ? std::min(f, nodes - 1.001) : 0; };
    double fx = within((m.x - x0) / cell, nx), fy = within((m.y - y0) / cell, ny);
    int i = int(fx), j = int(fy);
    return {i, j, fx - i, fy - j};
}

double DepthGrid::depth(dvec2 m) const
{
    auto [i, j, tx, ty] = place(m);
    double south = node(i, j) + (node(i + 1, j) - node(i, j)) * tx;
    double north = node(i, j + 1) + (node(i + 1, j + 1) - node(i, j + 1)) * tx;
    return south + (north - south) * ty;
}

std::optional<DepthGrid> read_grid(const DepthGridRef& ref, std::string_view bytes)
{
    uint64_t nodes = uint64_t(ref.nx) * uint64_t(ref.ny);
    if (ref.nx < 2 || ref.ny < 2 || bytes.size() / 2 < nodes) return {};
    DepthGrid g{ref.nx, ref.ny, ref.x0, ref.y0, ref.cell, std::vector<uint16_t>(nodes)};
    for (size_t i = 0; i < nodes; i++)
        g.dm[i] = uint16_t(uint8_t(bytes[2 * i]) | uint8_t(bytes[2 * i + 1]) << 8);
    return g;
}

std::string grid_bytes(const DepthGrid& g)
{
    std::string bytes;
    bytes.reserve(2 * g.dm.size());
    for (uint16_t v : g.dm) bytes += char(v & 255), bytes += char(v >> 8);
    return bytes;
}
