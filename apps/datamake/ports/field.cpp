/*
 * Turns outlines into grids and grids back into outlines. distance_field gives each node its
 * distance to the shore, negative on land: it spreads the nearest edge from node to node, then
 * sign_rows settles what is inside. smooth blurs such a field in place, lines_at traces where a
 * grid passes a value, and nearest_on measures against a single line.
 */
#include "apps/datamake/ports/field.h"
#include <cmath>
#include <unordered_map>

namespace {

// len2 is the squared length, kept because distance2 needs it for each node offered. An edge of
// length 0 counts as a point.
struct Edge {
    dvec2 a, way;
    double len2;

    double distance2(dvec2 m) const
    {
        dvec2 r = m - a;
        double t = len2 > 0 ? std::clamp((r.x * way.x + r.y * way.y) / len2, 0.0, 1.0) : 0;
        dvec2 off = r - way * t;
        return off.x * off.x + off.y * off.y;
    }
};

// True when both ends lie within 1 m of the same border: a side made by cutting, not a shore.
// distance_field measures nothing to it, while sign_rows still needs it to close the polygon.
bool along_cut(dvec2 a, dvec2 b, const Box& cut)
{
    auto both = [](double p, double q, double at) { return std::abs(p - at) < 1 && std::abs(q - at) < 1; };
    return both(a.x, b.x, cut.west) || both(a.x, b.x, cut.east) || both(a.y, b.y, cut.south)
        || both(a.y, b.y, cut.north);
}

// Land is where a row has crossed an odd number of edges.
void sign_rows(Field& field, const std::vector<Polyline>& land)
{
    std::vector<std::vector<double>> crossings(field.ny);
    for (auto& polygon : land)
        for (size_t i = 0, n = polygon.size(); i < n; i++) {
            dvec2 a = polygon[i], b = polygon[(i + 1) % n];
            // A level edge has no single crossing with a row, and would divide by zero below.
            if (a.y == b.y) continue;
            if (a.y > b.y) std::swap(a, b);
            // The lower end counts and the upper doesn't, so a corner between two rising edges is
            // crossed once. With y0 at 0 and a cell of 100, an edge from y 100 to 300 takes rows 1
            // and 2; row 3 is left to the edge above.
            int from = std::max(0, int(std::ceil((a.y - field.y0) / field.cell)));
            int to = std::min(field.ny - 1, int(std::ceil((b.y - field.y0) / field.cell)) - 1);
            for (int j = from; j <= to; j++)
                crossings[j].push_back(a.x + (field.y0 + j * field.cell - a.y) / (b.y - a.y) * (b.x - a.x));
        }
    for (int j = 0; j < field.ny; j++) {
        auto& row = crossings[j];
        std::sort(row.begin(), row.end());
        // The count only grows along a row, which is why the crossings are sorted. Where two
        // polygons overlap they cancel out to water.
        size_t passed = 0;
        for (int i = 0; i < field.nx; i++) {
            while (passed < row.size() && row[passed] <= field.x0 + i * field.cell) passed++;
            if (passed % 2) field(i, j) = -field(i, j);
        }
    }
}

}

// Each node hands the edge nearest to it on to its neighbours, in two sweeps over the grid.
Field distance_field(const std::vector<Polyline>& land, const Box& area, double cell, const Box& cut)
{
    Field field(area, cell);
    // Squared metres until the end. With no shore at all, nodes keep this and come out about
    // 1,000,000 m away.
    std::fill(field.values.begin(), field.values.end(), 1e12f);
    std::vector<Edge> edges;
    std::vector<int> nearest(field.values.size(), -1);

    auto offer = [&](int i, int j, int edge) {
        if (edge < 0 || i < 0 || j < 0 || i >= field.nx || j >= field.ny) return;
        size_t at = size_t(j) * field.nx + i;
        if (nearest[at] == edge) return;
        // Measured afresh to the edge itself, so no error piles up as the edge is handed from node
        // to node.
        float d = float(edges[edge].distance2(field.node(i, j)));
        if (d < field.values[at]) field.values[at] = d, nearest[at] = edge;
    };

    for (auto& polygon : land)
        for (size_t k = 0, n = polygon.size(); k < n; k++) {
            dvec2 a = polygon[k], b = polygon[(k + 1) % n], way = b - a;
            if (along_cut(a, b, cut)) continue;
            edges.push_back({a, way, way.x * way.x + way.y * way.y});
            // Steps shorter than a cell, so that nodes all along the edge are offered it: 250 m
            // with a cell of 100 gives 3 steps of 83 m.
            int steps = int(std::sqrt(edges.back().len2) / cell) + 1;
            for (int s = 0; s <= steps; s++) {
                dvec2 p = a + way * (double(s) / steps);
                int i = int(std::floor((p.x - field.x0) / cell)),
                    j = int(std::floor((p.y - field.y0) / cell));
                for (int dj = 0; dj <= 1; dj++)
                    for (int di = 0; di <= 1; di++) offer(i + di, j + dj, int(edges.size()) - 1);
            }
        }

    auto from = [&](int i, int j, int di, int dj) {
        int x = i + di, y = j + dj;
        if (x >= 0 && y >= 0 && x < field.nx && y < field.ny) offer(i, j, nearest[size_t(y) * field.nx + x]);
    };
    // Upward, a row takes from the row below and from its left, then from its right. The second
    // sweep mirrors this, so an edge can spread in all directions.
    for (int j = 0; j < field.ny; j++) {
        for (int i = 0; i < field.nx; i++)
            from(i, j, -1, 0), from(i, j, -1, -1), from(i, j, 0, -1), from(i, j, 1, -1);
        for (int i = field.nx - 1; i >= 0; i--) from(i, j, 1, 0);
    }
    for (int j = field.ny - 1; j >= 0; j--) {
        for (int i = field.nx - 1; i >= 0; i--)
            from(i, j, 1, 0), from(i, j, 1, 1), from(i, j, 0, 1), from(i, j, -1, 1);
        for (int i = 0; i < field.nx; i++) from(i, j, -1, 0);
    }
    for (float& v : field.values) v = std::sqrt(v);
    // Signs come last, because the comparisons and the root need positive numbers.
    sign_rows(field, land);
    return field;
}

// Three running averages along rows and columns come close to a bell curve, and the cost per node
// doesn't grow with the width.
void smooth(Field& field, double width)
{
    // Nodes on either side: 400 m with a cell of 100 gives 2, a window of 5. However small the
    // width, the direct neighbours count.
    int r = std::max(1, int(width / field.cell / 2 + 0.5));
    std::vector<float> line;
    // The running sum is of whole centimetres, so that it never drifts.
    auto pass = [&](float* first, int count, size_t step) {
        line.resize(count);
        auto value = [&](int i) {
            // Beyond either end the outermost node is repeated.
            return int64_t(std::floor(double(first[std::clamp(i, 0, count - 1) * step]) * 100));
        };
        int64_t sum = 0;
        for (int i = -r; i <= r; i++) sum += value(i);
        for (int i = 0; i < count; i++) {
            line[i] = float(double(sum) / (2 * r + 1) / 100);
            sum += value(i + r + 1) - value(i - r);
        }
        // Written back only now, since the sum still has to take away the old values behind i.
        for (int i = 0; i < count; i++) first[i * step] = line[i];
    };
    for (int times = 0; times < 3; times++) {
        for (int j = 0; j < field.ny; j++) pass(&field(0, j), field.nx, 1);
        for (int i = 0; i < field.nx; i++) pass(&field(i, 0), field.ny, field.nx);
    }
}

// Gives the distance and the place along the line: 2.25 is a quarter of the way from point 2 to
// point 3. Of equally near places the first wins.
Nearest nearest_on(const Polyline& line, dvec2 m, bool closed)
{
    Nearest best;
    size_t n = line.size();
    if (n == 1) return {glm::distance(line[0], m), 0};
    // A closed line has one piece more, from the last point back to the first.
    for (size_t i = 0; i + !closed < n; i++) {
        dvec2 way = line[(i + 1) % n] - line[i], r = m - line[i];
        double len2 = glm::dot(way, way), t = len2 > 0 ? std::clamp(glm::dot(r, way) / len2, 0.0, 1.0) : 0;
        dvec2 off = r - way * t;
        double d = glm::dot(off, off);
        if (d < best.d) best = {d, double(i) + t};
    }
    best.d = std::sqrt(best.d);
    return best;
}

// Each cell gives up to two pieces, from the side where they enter to the side where they leave it; pieces
// that share a side are joined.
std::vector<Polyline> lines_at(const Grid& grid, double value)
{
    struct Piece {
        uint64_t from, to;
    };
    // A side is named by its western or southern node, and by whether it runs north.
    auto side = [&](int i, int j, bool north) { return (uint64_t(j) * grid.nx + i) * 2 + north; };
    auto point = [&](uint64_t s) -> dvec2 {
        int i = int(s / 2 % grid.nx), j = int(s / 2 / grid.nx);
        double a = grid(i, j) - value, b = (s & 1 ? grid(i, j + 1) : grid(i + 1, j)) - value;
        // Straight between the two nodes: a = 3 and b = -1 give 3/4 of a cell. Only sides with one
        // end above the value and the other not are asked for, so a - b isn't 0.
        double t = a / (a - b) * grid.cell;
        dvec2 p = grid.node(i, j);
        return s & 1 ? dvec2(p.x, p.y + t) : dvec2(p.x + t, p.y);
    };

    std::vector<Piece> pieces;
    std::unordered_map<uint64_t, uint32_t> starts, ends;
    auto add = [&](uint64_t from, uint64_t to) {
        // Because higher values stay on the left, the side by which a piece leaves one cell is
        // where a piece enters the next. So a side has at most one entry in each map, and pieces
        // join by number, without comparing coordinates.
        starts[from] = ends[to] = uint32_t(pieces.size());
        pieces.push_back({from, to});
    };
    for (int j = 0; j + 1 < grid.ny; j++)
        for (int i = 0; i + 1 < grid.nx; i++) {
            double sw = grid(i, j) - value, se = grid(i + 1, j) - value;
            double nw = grid(i, j + 1) - value, ne = grid(i + 1, j + 1) - value;
            // Southwest is 1, southeast 2, northeast 4, northwest 8. A node exactly at the value
            // counts as below.
            int above = (sw > 0) | (se > 0) << 1 | (ne > 0) << 2 | (nw > 0) << 3;
            if (above == 0 || above == 15) continue;
            uint64_t S = side(i, j, false), N = side(i, j + 1, false), W = side(i, j, true),
                     E = side(i + 1, j, true);
            // Settles cases 5 and 10, where two opposite corners are high. With 3, -1, 3, -1 round
            // the cell the sum is 4: the high corners are joined through the middle and the low
            // ones cut off. Otherwise each high corner gets its own piece.
            bool middle = sw + se + nw + ne > 0;
            switch (above) {  // higher values to the left
            case 1:
                add(S, W);
                break;
            case 2:
                add(E, S);
                break;
            case 3:
                add(E, W);
                break;
            case 4:
                add(N, E);
                break;
            case 5:
                middle ? (add(S, E), add(N, W)) : (add(S, W), add(N, E));
                break;
            case 6:
                add(N, S);
                break;
            case 7:
                add(N, W);
                break;
            case 8:
                add(W, N);
                break;
            case 9:
                add(S, N);
                break;
            case 10:
                middle ? (add(W, S), add(E, N)) : (add(E, S), add(W, N));
                break;
            case 11:
                add(E, N);
                break;
            case 12:
                add(W, E);
                break;
            case 13:
                add(S, E);
                break;
            case 14:
                add(W, S);
                break;
            }
        }

    std::vector<Polyline> lines;
    std::vector<bool> used(pieces.size());
    for (uint32_t k = 0; k < pieces.size(); k++) {
        if (used[k]) continue;
        uint32_t first = k;  // walk back to the line's beginning, or once round it
        // Begun in its middle, an open line would come out in two parts. Open lines start and end
        // at the grid's edge.
        for (auto before = ends.find(pieces[first].from); before != ends.end() && before->second != k;
             before = ends.find(pieces[first].from))
            first = before->second;
        auto& line = lines.emplace_back();
        line.push_back(point(pieces[first].from));
        // A ring stops at its first piece, now used, after adding the starting point again: closed
        // lines repeat their first point at the end.
        for (uint32_t p = first; !used[p];) {
            used[p] = true;
            line.push_back(point(pieces[p].to));
            auto next = starts.find(pieces[p].to);
            if (next == starts.end()) break;
            p = next->second;
        }
    }
    return lines;
}
