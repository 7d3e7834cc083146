#include "apps/datamake/ports/radar.h"
#include "apps/datamake/ports/parallel.h"
#include "apps/datamake/ports/polygons.h"
#include "apps/datamake/ports/worn.h"
#include "base/hash.h"
#include "sim/port/berths.h"
#include <bit>

using namespace SimMath;

namespace {

constexpr int MOST = 4096;               // cells a side
constexpr double MAST = 25, OFF = 6000;  // m: a scanner's height, and how far from the coast it usually is

class Echoes {
public:
    Echoes(const PortSource& source, const Coast& c, const Relief& relief, const Box& area, double cell)
        : s(source)
        , r(relief)
        , seed(fnv1a(source.id) + 400)
        , cells(area, cell)
        , shore(std::max(1.2 * cell, 28.0))
    {
        cells.nx = std::min(cells.nx, MOST), cells.ny = std::min(cells.ny, MOST);
        cells.values.assign(size_t(cells.nx) * cells.ny, 0);
        Field coast = distance_field(c.ground, cells.box(), cell, s.cut);
        in_parallel(cells.ny, [&](int j) {
            for (int i = 0; i < cells.nx; i++)
                if (double in = -coast(i, j); in > -0.5 * cell)
                    cells(i, j) = float(land(i, j, std::max(in, 0.0)));
        });
        // Its face, then the stacks behind it, some in the shadow of others
        for (auto& quay : c.paved) {
            Shape shape{quay, {}};
            each_cell(box_of(quay), [&](dvec2 m, float& echo) {
                double in = covered(shape.distance(m));
                if (in <= 0) return;
                double stacks = 250 * slow(m, 70, seed) * slow(m, 190, seed + 1);
                echo = std::max(echo, float(in * (-coast.at(m) < shore ? 255 : stacks)));
            });
        }
        for (auto& pier : structures_of<Pier>(s.data)) {
            dvec2 along = pier_axis(pier), half{pier.len / 2, std::max(pier.w / 2, cell)};
            each_cell(box_of(pier_corners(pier)), [&](dvec2 m, float& echo) {
                dvec2 from = m - pier.c;
                dvec2 off = glm::abs(dvec2(dot(from, along), dot(from, dvec2(-along.y, along.x)))) - half;
                echo = std::max(echo, float(255 * covered(std::max(off.x, off.y))));
            });
        }
        for (auto& b : structures_of<Breakwater>(s.data)) line(b.pts, b.w, 255);
        for (auto& b : structures_of<Bridge>(s.data)) line(b.pts, b.w, 255);
        for (auto& t : structures_of<Tank>(s.data)) disc(t.c, t.r, 255);
        for (auto& k : structures_of<Crane>(s.data)) disc(k.c, 12, 255);
        // Few houses turn a wall straight towards her.
        int n = 0;
        for (auto& b : s.data.blocks)
            disc({b.x, b.y}, std::min(b.w, b.d) / 2,
                float(std::min(255.0, 110 + 3 * b.h) * square(grain(n++, 7, seed))));
        double mark = std::max(20.0, 0.75 * cell);  // seen at any range, for she is piloted by them
        for (auto& b : s.data.buoys) disc({b.x, b.y}, mark, 255);
        for (auto& l : s.data.lights) disc(l.c, mark, 255);
    }

    std::string bytes() const
    {
        std::string out;
        auto put = [&](uint32_t v) {
            for (int k = 0; k < 4; k++) out += char(v >> 8 * k & 255);
        };
        put(uint32_t(cells.nx)), put(uint32_t(cells.ny));
        // Cells lie round the nodes.
        for (double v : {cells.x0 - cells.cell / 2, cells.y0 - cells.cell / 2, cells.cell})
            put(std::bit_cast<uint32_t>(float(v)));
        for (int j = cells.ny - 1; j >= 0; j--)
            for (int i = 0; i < cells.nx; i++) out += char(uint8_t(std::clamp(cells(i, j), 0.f, 255.f)));
        return out;
    }

private:
    const PortSource& s;
    const Relief& r;
    uint32_t seed;
    Grid cells;
    double shore;  // m: how deep the coast itself echoes

    template <class F> void each_cell(const Box& box, F f)
    {
        Box b = box.grown(cells.cell);
        for (int j = std::max(0, int((b.south - cells.y0) / cells.cell));
             j < cells.ny && cells.node(0, j).y < b.north; j++)
            for (int i = std::max(0, int((b.west - cells.x0) / cells.cell));
                 i < cells.nx && cells.node(i, j).x < b.east; i++)
                f(cells.node(i, j), cells(i, j));
    }

    // How much of a cell lies within something whose edge is so far from its middle
    double covered(double off) const { return std::clamp(0.5 - off / cells.cell, 0.0, 1.0); }

    // One cell at the least
    void disc(dvec2 m, double radius, float strength)
    {
        int i = int((m.x - cells.x0) / cells.cell + 0.5), j = int((m.y - cells.y0) / cells.cell + 0.5);
        if (i >= 0 && j >= 0 && i < cells.nx && j < cells.ny) cells(i, j) = std::max(cells(i, j), strength);
        if (radius < 0.7 * cells.cell) return;
        each_cell({m.x - radius, m.y - radius, m.x + radius, m.y + radius}, [&](dvec2 at, float& echo) {
            echo = std::max(echo, float(strength * covered(distance(at, m) - radius)));
        });
    }

    void line(const Polyline& pts, double width, float strength)
    {
        for (size_t k = 1; k < pts.size(); k++) {
            int steps = int(distance(pts[k - 1], pts[k]) / (0.4 * cells.cell)) + 1;
            for (int t = 0; t <= steps; t++)
                disc(pts[k - 1] + (pts[k] - pts[k - 1]) * (double(t) / steps), width / 2, strength);
        }
    }

    // The shore itself echoes, then whatever slope looks out to sea and isn't hidden by one before it.
    double land(int i, int j, double in) const
    {
        double rough = grain(i, j, seed);
        dvec2 m = cells.node(i, j);
        if (in < shore) return (160 + 95 * r.rocky(m)) * (0.75 + 0.4 * rough);
        double h = r.hill(m);
        auto away = [&](dvec2 p) { return r.inland(p); };
        dvec2 up{
            away({m.x + 100, m.y}) - away({m.x - 100, m.y}), away({m.x, m.y + 100}) - away({m.x, m.y - 100})};
        double length = std::sqrt(up.x * up.x + up.y * up.y);
        if (length < 20) return 0;
        up = up / length;
        double seen = (h - MAST) / (in + OFF), slope = (h - r.hill(m - up * 80.0)) / 80;
        double hidden = 0;  // by how much of an angle
        for (int k = 1; k <= 10; k++) {
            double back = in * k / 10.5;
            hidden = std::max(hidden, (r.hill(m - up * back) - MAST) / (in - back + OFF) - seen);
        }
        // Woods, villages and fields on low ground, the nearer the coast the stronger
        double patches = square(slow(m, 420, seed)) * square(0.4 + 1.1 * slow(m, 90, seed + 2));
        double echo = 420 * std::max(slope, 0.0) + (h < 12 ? 90 * ramp(2500, 0, in) : 40);
        return echo * (0.1 + 1.6 * patches) * (0.3 + 1.3 * rough) * ramp(0.0008, 0.0002, hidden);
    }
};

}

// From where the trainee begins to where ships lie, and what they see on the way.
static Box harbour(const PortSource& s)
{
    const DepthGridRef& d = s.data.depth2.value_or(s.data.depth);
    Box box{d.x0, d.y0, d.x0 + d.nx * d.cell, d.y0 + d.ny * d.cell};
    box.add(s.data.start.c);
    box = box.grown(2800);
    return {std::max(box.west, s.cut.west), std::max(box.south, s.cut.south), std::min(box.east, s.cut.east),
        std::min(box.north, s.cut.north)};
}

std::string make_radar(const PortSource& s, const Coast& coast, const Relief& relief)
{
    return Echoes(s, coast, relief, s.cut, 50).bytes();
}

std::string make_harbour_radar(const PortSource& s, const Coast& coast, const Relief& relief)
{
    return Echoes(s, coast, relief, harbour(s), 12.5).bytes();
}
