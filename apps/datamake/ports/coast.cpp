#include "apps/datamake/ports/coast.h"
#include "apps/datamake/ports/parallel.h"
#include "apps/datamake/ports/polygons.h"
#include "apps/datamake/ports/worn.h"
#include "base/hash.h"

namespace {

constexpr double WORN = 400;    // m by which the sea has worn a coast of roughness 1 (root mean square)
constexpr double FINE = 25;     // m between the nodes where someone sails
constexpr double FAR = 100;     // and beyond
constexpr double ISLET = 6000;  // m2, the smallest island that stays

// Where the shore runs: negative on land. Each step below bends what the steps before it gave.
class Shore {
public:
    Shore(const PortSource& source, const std::vector<Lane>& lanes, const std::optional<Terminal>& terminal)
        : s(source)
        , seed(fnv1a(source.id))
        , raw(distance_field(source.raw_coast, source.cut, FAR, source.cut))
    {
        smooth(raw, 400);
        for (auto& draw : s.draw)
            if (!draw.exact) shapes.push_back({&draw, draw.shape.box().grown(1500), draw.shape.size()});
        if (terminal) {
            quay = {terminal->quay, {}}, basin = {terminal->basin, {}};
            near_quay = box_of(terminal->quay).grown(3000);
            middle = (terminal->quay[1] + terminal->quay[2]) / 2.0;
        }
        for (auto& lane : lanes) ways.push_back({lane.shape, lane.shape.box().grown(300), lane.shape.size()});
    }

    double at(dvec2 m) const
    {
        double f = raw.at(m);
        bool drawn = std::any_of(shapes.begin(), shapes.end(), [&](auto& d) { return d.near.holds(m); });
        if (std::abs(f) > 3.2 * WORN && !drawn && !near_quay.holds(m)) return f;

        double strength = roughness(m) * WORN, wear = worn(m, seed);
        f += strength * wear;
        for (auto& d : shapes)
            if (d.near.holds(m)) f = shaped(f, d, m, strength);
        if (near_quay.holds(m)) {
            f = soft_min(f, quay.distance(m) + 45, 150);
            f = soft_max(f, 50 - basin.distance(m), 150);
        }
        for (auto& way : ways)
            if (way.near.holds(m))
                f = soft_max(f,
                    std::clamp(wear, -1.0, 2.0) * std::min(40.0, 0.12 * way.size) - way.shape.distance(m),
                    60);
        return f;
    }

private:
    struct Drawn {
        const Draw* draw;
        Box near;
        double size;
    };
    struct Way {
        Shape shape;
        Box near;
        double size;
    };

    const PortSource& s;
    uint32_t seed;
    Field raw;
    std::vector<Drawn> shapes;
    std::vector<Way> ways;
    Shape quay, basin;
    Box near_quay{0, 0, -1, -1};
    dvec2 middle{0};

    // The strength itself varies along the coast; near the piers people have built the shore up.
    double roughness(dvec2 m) const
    {
        double r = coast_roughness(s, m);
        return near_quay.holds(m) ? r * (0.12 + 0.88 * ramp(700, 3500, glm::distance(m, middle))) : r;
    }

    // A river doesn't run straight.
    dvec2 wandering(dvec2 m) const
    {
        auto bend = [&](double length, uint32_t k) {
            return dvec2(slow(m, length, seed + k), slow(m, length, seed + k + 1)) - 0.5;
        };
        return m + 700.0 * bend(1700, 50) + 260.0 * bend(520, 52);
    }

    // A small shape is worn by less, and in smaller waves, or nothing would be left of it.
    double shaped(double f, const Drawn& d, dvec2 m, double strength) const
    {
        auto& shape = d.draw->shape;
        if (shape.pts.size() > 1 && !shape.w.empty() && d.size < 100) m = wandering(m);
        double off = shape.distance(m);
        double by = std::min(d.draw->rough ? *d.draw->rough * WORN : strength, 0.16 * d.size);
        if (off < 3 * by + 400 && by > 0)
            off += by * worn(m * std::clamp(2500 / d.size, 1.0, 5.0), seed + 40);
        double meet = std::clamp(0.35 * d.size, 30.0, 350.0);
        return d.draw->land ? soft_min(f, off, meet) : soft_max(f, -off, meet);
    }
};

// The land within a box, from nodes `cell` apart. A rim of water round it closes every polygon.
std::vector<Polyline> land_within(const Shore& shore, const Box& box, double cell)
{
    Grid land(box.grown(2 * cell), cell);
    in_parallel(land.ny, [&](int j) {
        for (int i = 0; i < land.nx; i++) {
            bool rim = i == 0 || j == 0 || i == land.nx - 1 || j == land.ny - 1;
            land(i, j) = rim ? -1 : float(-shore.at(land.node(i, j)));
        }
    });
    return clipped(lines_at(land, 0), {box.west, box.south}, {box.east, box.north});
}

Polyline rectangle(const Box& b)
{
    return {{b.west, b.south}, {b.east, b.south}, {b.east, b.north}, {b.west, b.north}};
}

// The outline of a stroke with square ends, `cut` metres short at each.
Polyline outline(Polyline pts, double w, double short_by)
{
    auto pull = [&](dvec2& end, dvec2 next) { end += glm::normalize(next - end) * short_by; };
    pull(pts.front(), pts[1]), pull(pts.back(), pts[pts.size() - 2]);
    Polyline left, right;
    for (size_t i = 0; i < pts.size(); i++) {
        dvec2 in = glm::normalize(i ? pts[i] - pts[i - 1] : pts[1] - pts[0]);
        dvec2 on = glm::normalize(i + 1 < pts.size() ? pts[i + 1] - pts[i] : in);
        dvec2 n = glm::normalize(dvec2(-in.y - on.y, in.x + on.x));
        n *= w / 2 / std::max(0.4, n.y * in.x - n.x * in.y);
        left.push_back(pts[i] + n), right.push_back(pts[i] - n);
    }
    right.insert(right.end(), left.rbegin(), left.rend());
    return right;
}

// Where the sailing is, the coast keeps every corner; far off it needs few.
std::vector<Polyline> thinned(const std::vector<Polyline>& land, const Box& sailed, const Polyline& piers)
{
    auto tolerance = [&](dvec2 m) {
        double d = piers.empty() ? 1e9 : nearest_on(piers, m).d;
        if (!sailed.holds(m)) return 50.0;
        return std::clamp(2 + (d - 2500) / 450, 2.0, 20.0);
    };
    std::vector<Polyline> out;
    for (auto& polygon : land) out.push_back(thin(polygon, tolerance));
    return joined(out);
}

}

double coast_roughness(const PortSource& s, dvec2 m)
{
    auto [least, most] = s.ground.rough;
    return least + (most - least) * slow(m, 6500, fnv1a(s.id) + 20);
}

Coast make_coast(const PortSource& s, const std::vector<Lane>& lanes, const std::optional<Terminal>& terminal)
{
    Shore shore(s, lanes, terminal);
    Box sailed = sailed_box(s, lanes);

    auto land = land_within(shore, sailed, FINE);
    land = joined(land, without(land_within(shore, s.cut, FAR), {rectangle(sailed.grown(-50))}));
    std::erase_if(land, [](auto& polygon) { return area(polygon) < ISLET; });
    Polyline piers;
    for (auto& p : structures_of<Pier>(s.data)) piers.push_back(p.c);
    land = thinned(land, sailed, piers);

    Coast coast;
    coast.natural = land;
    auto build = [&](const Polyline& polygon, bool paved) {
        land = joined(land, {polygon});
        if (paved) coast.paved.push_back(polygon);
    };
    if (terminal) land = without(land, {terminal->basin});
    for (auto& draw : s.draw) {
        if (!draw.exact) continue;
        auto polygon = draw.shape.w.empty() ? draw.shape.pts : outline(draw.shape.pts, draw.shape.w[0], 0);
        if (draw.land)
            build(polygon, draw.paved);
        else
            land = without(land, {polygon});
    }
    if (terminal) build(terminal->quay, true);
    auto finished = [&] {
        auto polygons = land;
        std::erase_if(polygons, [](auto& polygon) { return area(polygon) < 400; });  // crumbs of what was cut
        for (auto& polygon : polygons)
            for (auto& p : polygon) p = {std::floor(p.x * 10 + 0.5) / 10, std::floor(p.y * 10 + 0.5) / 10};
        return polygons;
    };
    coast.ground = finished();
    for (auto& b : structures_of<Breakwater>(s.data))
        build(outline(b.pts, b.w, 2), false);  // its heads stand free
    coast.land = finished();
    return coast;
}
