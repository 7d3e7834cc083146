#include "apps/datamake/ports/bed.h"
#include "apps/datamake/ports/parallel.h"
#include "apps/datamake/ports/worn.h"
#include "base/hash.h"
#include "sim/port/bridges.h"

namespace {

constexpr double SHORE = 0.5;   // m of water where the sea begins
constexpr double RUBBLE = 4;    // m from a mole for each metre of depth
constexpr double NATURAL = 30;  // sides gentler than this the sea has made, not men

// What was given at some points, at any other.
double between(const std::vector<Sounding>& points, dvec2 m)
{
    double sum = 0, weights = 0;
    for (auto& p : points) {
        dvec2 r = m - dvec2(p.x, p.y);
        double w = 1 / (glm::dot(r, r) + 4e5);
        sum += w * w * p.depth, weights += w * w;
    }
    return sum / weights;
}

class SeaBed {
public:
    SeaBed(const PortSource& source, const std::vector<Lane>& lanes, const std::optional<Terminal>& terminal)
        : s(source)
        , seed(fnv1a(source.id) + 100)
    {
        for (auto& lane : lanes) add(scoured, lane.shape, lane.depth, 40);
        auto& bed = s.bed;
        for (auto& one : bed.shoals)
            shoals.push_back({one.shape, one.shape.box().grown(2500), one.depth, one.shape.size()});
        for (auto& d : bed.dredged) add(dredged, d.shape, d.depth, d.side);
        for (auto& d : s.draw)
            if (d.depth > 0) add(dredged, d.shape, d.depth, 10);
        if (terminal && bed.berths > 0) add(dredged, {terminal->basin, {}}, bed.berths, 10);
        if (auto& c = s.data.channel;
            c && c->half_w)  // the guide steers off the centre line, and ships are broad
            add(dredged, {c->pts, std::vector<double>(c->pts.size(), 2 * *c->half_w + 140)}, c->depth, 10);
    }

    // `off` is the distance to whatever stands out of the water, `shore` to the coast as it once was.
    double depth(dvec2 m, double off, double shore) const
    {
        double vary = noise(m);
        double floor = between(s.bed.floor, m) * (1 + s.bed.vary * vary);
        double fall = std::max(shore, 0.0) / between(s.bed.slope, m) * (1 + 1.5 * s.bed.vary * vary);
        double depth = std::min(soft_min(SHORE + fall, floor, 0.6 * floor), SHORE + off / RUBBLE);

        for (auto& shoal : shoals) depth = std::min(depth, shoal.top(m, vary));
        for (auto& d : scoured) depth = std::max(depth, std::min(d.at(m), SHORE + off / 7));
        for (auto& d : dredged)
            depth = std::max(depth, d.side > NATURAL ? d.at(m) * (1 + 0.09 * vary) : d.at(m));
        return std::max(depth, SHORE);
    }

private:
    struct Cut {
        Shape shape;
        Box near;
        double depth, side;

        double at(dvec2 m) const
        {
            return near.holds(m) ? depth - std::max(0.0, shape.distance(m)) / side : 0;
        }
    };

    // Highest along its middle, with an outline and a top that the stream has worked on.
    struct Shoal {
        Shape shape;
        Box near;
        double depth, size;

        double top(dvec2 m, double vary) const
        {
            if (!near.holds(m)) return 1e9;
            double off = shape.distance(m) + std::min(0.45 * size, 600.0) * vary;
            double middle = std::clamp(-off / (0.5 * size), 0.0, 1.0);
            return depth * (1.3 - 0.3 * middle + 0.25 * vary) + std::max(0.0, off) / 30;
        }
    };

    const PortSource& s;
    uint32_t seed;
    std::vector<Cut> scoured, dredged;  // by the stream, with gentle sides; by men
    std::vector<Shoal> shoals;

    static void add(std::vector<Cut>& cuts, const Shape& shape, double depth, double side)
    {
        if (depth > 0) cuts.push_back({shape, shape.box().grown(depth * side), depth, side});
    }

    // -1 to 1
    double noise(dvec2 m) const
    {
        double broad = slow(m, 3100, seed) * 2 - 1,
               fine = slow({0.8 * m.x - 0.6 * m.y, 0.6 * m.x + 0.8 * m.y}, 900, seed + 1) * 2 - 1;
        return 0.65 * broad + 0.35 * fine;
    }
};

}

DepthGrid make_depths(const DepthGridRef& ref, const PortSource& s, const Coast& coast,
    const std::vector<Lane>& lanes, const std::optional<Terminal>& terminal)
{
    SeaBed bed(s, lanes, terminal);
    // A margin, for a coast just outside the grid shoals it too.
    int margin = int(3000 / ref.cell);
    Box box{ref.x0, ref.y0, ref.x0 + (ref.nx - 1) * ref.cell, ref.y0 + (ref.ny - 1) * ref.cell};
    Field field = distance_field(coast.land, box.grown(margin * ref.cell), ref.cell, s.cut),
          shore = distance_field(coast.natural, box.grown(margin * ref.cell), ref.cell, s.cut);

    DepthGrid grid{ref.nx, ref.ny, ref.x0, ref.y0, ref.cell, std::vector<uint16_t>(size_t(ref.nx) * ref.ny)};
    in_parallel(ref.ny, [&](int j) {
        for (int i = 0; i < ref.nx; i++) {
            double off = field(i + margin, j + margin);
            double depth = off > 0 ? bed.depth({ref.x0 + i * ref.cell, ref.y0 + j * ref.cell}, off,
                               shore(i + margin, j + margin))
                                   : 0;
            grid.dm[size_t(j) * ref.nx + i] = uint16_t(std::min(depth, 6500.0) * 10 + 0.5);
        }
    });
    // A bridge's two main piers stand on the nearest nodes, or ships would sail through them.
    for (auto& b : PortBridge::list(s.data))
        for (double side : {-1, 1}) {
            dvec2 pier = b.span_c + b.u * (side * (b.span_w / 2 + 6));
            int i = int(std::floor((pier.x - ref.x0) / ref.cell + 0.5)),
                j = int(std::floor((pier.y - ref.y0) / ref.cell + 0.5));
            if (i >= 0 && j >= 0 && i < ref.nx && j < ref.ny) grid.dm[size_t(j) * ref.nx + i] = 0;
        }
    return grid;
}
