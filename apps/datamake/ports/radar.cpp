#include "apps/datamake/ports/radar.h"
#include "apps/datamake/ports/parallel.h"
#include "apps/datamake/ports/polygons.h"
#include "apps/datamake/ports/worn.h"
#include "base/hash.h"
#include "sim/port/berths.h"
#include <bit>

namespace {

constexpr double CELL = 50;              // m
constexpr int MOST = 4096;               // cells a side
constexpr double MAST = 25, OFF = 6000;  // m: a scanner's height, and how far from the coast it usually is

class Echoes {
public:
    Echoes(const PortSource& source, const Coast& c, const Relief& relief)
        : s(source)
        , r(relief)
        , seed(fnv1a(source.id) + 400)
        , cells(source.cut, CELL)
    {
        cells.nx = std::min(cells.nx, MOST), cells.ny = std::min(cells.ny, MOST);
        cells.values.assign(size_t(cells.nx) * cells.ny, 0);
        Field coast = distance_field(c.ground, cells.box(), CELL, s.cut);
        in_parallel(cells.ny, [&](int j) {
            for (int i = 0; i < cells.nx; i++)
                if (double in = -coast(i, j); in > -0.5 * CELL)
                    cells(i, j) = float(land(i, j, std::max(in, 0.0)));
        });
        for (auto& quay : c.paved) {
            Box box = box_of(quay);
            Shape shape{quay, {}};
            each_cell(box, [&](dvec2 m, float& echo) {
                if (double off = shape.distance(m); off < 0.5 * CELL)
                    echo = off > -CELL ? 255 : std::max(echo, 150.f);
            });
        }
        for (auto& pier : structures_of<Pier>(s.data)) {
            PierRect rect{pier.c, pier_axis(pier), pier.len / 2 + 0.4 * CELL, pier.w / 2 + 0.4 * CELL};
            each_cell(box_of(pier_corners(pier)), [&](dvec2 m, float& echo) {
                if (rect.holds(m)) echo = 255;
            });
        }
        for (auto& b : structures_of<Breakwater>(s.data)) line(b.pts);
        for (auto& b : structures_of<Bridge>(s.data)) line(b.pts);
        for (auto& t : structures_of<Tank>(s.data)) point(t.c, 255);
        for (auto& b : s.data.blocks) point({b.x, b.y}, float(std::min(255.0, 110 + 3 * b.h)));
        for (auto& b : s.data.buoys) point({b.x, b.y}, 190);
        for (auto& l : s.data.lights) point(l.c, 230);
    }

    std::string bytes() const
    {
        std::string out;
        auto put = [&](uint32_t v) {
            for (int k = 0; k < 4; k++) out += char(v >> 8 * k & 255);
        };
        put(uint32_t(cells.nx)), put(uint32_t(cells.ny));
        // Cells lie round the nodes.
        for (double v : {cells.x0 - CELL / 2, cells.y0 - CELL / 2, CELL})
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

    template <class F> void each_cell(const Box& box, F f)
    {
        Box b = box.grown(CELL);
        for (int j = std::max(0, int((b.south - cells.y0) / CELL));
             j < cells.ny && cells.node(0, j).y < b.north; j++)
            for (int i = std::max(0, int((b.west - cells.x0) / CELL));
                 i < cells.nx && cells.node(i, j).x < b.east; i++)
                f(cells.node(i, j), cells(i, j));
    }

    void point(dvec2 m, float echo)
    {
        int i = int((m.x - cells.x0) / CELL + 0.5), j = int((m.y - cells.y0) / CELL + 0.5);
        if (i >= 0 && j >= 0 && i < cells.nx && j < cells.ny) cells(i, j) = std::max(cells(i, j), echo);
    }

    void line(const Polyline& pts)
    {
        for (size_t k = 1; k < pts.size(); k++) {
            int steps = int(glm::distance(pts[k - 1], pts[k]) / 20) + 1;
            for (int t = 0; t <= steps; t++)
                point(pts[k - 1] + (pts[k] - pts[k - 1]) * (double(t) / steps), 255);
        }
    }

    // The shore itself echoes, then whatever slope looks out to sea and isn't hidden by one before it.
    double land(int i, int j, double in) const
    {
        double rough = grain(i, j, seed);
        dvec2 m = cells.node(i, j);
        if (in < 1.2 * CELL) return (110 + 130 * r.rocky(m)) * (0.75 + 0.4 * rough);
        double h = r.hill(m);
        auto away = [&](dvec2 p) { return r.inland(p); };
        dvec2 up{
            away({m.x + 100, m.y}) - away({m.x - 100, m.y}), away({m.x, m.y + 100}) - away({m.x, m.y - 100})};
        double length = std::sqrt(up.x * up.x + up.y * up.y);
        if (length < 20) return 0;
        up = up / length;
        double seen = (h - MAST) / (in + OFF), slope = (h - r.hill(m - up * 80.0)) / 80;
        double clump = slow(m, 420, seed);
        for (int k = 1; k <= 10; k++) {
            double back = in * k / 10.5;
            if ((r.hill(m - up * back) - MAST) / (in - back + OFF) > seen + 0.0004) return 0;
        }
        double echo = 420 * std::max(slope, 0.0) + (h < 12 ? 55 * ramp(2500, 0, in) : 25);
        return echo * (0.35 + 1.3 * clump) * (0.6 + 0.8 * rough);
    }
};

}

std::string make_radar(const PortSource& s, const Coast& coast, const Relief& relief)
{
    return Echoes(s, coast, relief).bytes();
}
