#include "sim/port/port.h"
#include "apps/simrun/calls.h"
#include "apps/simrun/json_lines.h"
#include "apps/simrun/water.h"
#include "base/sha256.h"
#include "sim/port/bridges.h"
#include "sim/port/features.h"
#include "sim/port/light_character.h"
#include "sim/port/port_file.h"
#include "sim/ship/vessels.h"

namespace {

Line at(dvec2 m)
{
    return {rounded(m.x, 1), rounded(m.y, 1)};
}

Line features(const PortWorld& port)
{
    Line all = Line::array();
    for (auto& name : feature_names(port.data)) {
        dvec2 c = *feature(port.data, name);
        all.push_back({{"name", name}, {"c", at(c)}, {"depth", rounded(port.depth_m(c), 1)}});
    }
    return all;
}

Line piers(const PortWorld& port)
{
    Line all = Line::array();
    for (auto& p : structures_of<Pier>(port.data))
        all.push_back({{"n", all.size() + 1}, {"c", at(p.c)}, {"hdg", p.hdg}, {"len", p.len}, {"w", p.w},
            {"crane_side", crane_side_of(port.data, p)}});
    return all;
}

Line berths(const PortWorld& port)
{
    Line all = Line::array();
    for (auto& b : free_berths(port.data)) {
        Line fits = Line::array();
        for (auto& ship : Vessels::LIST)
            for (Condition condition : {Condition::loaded, Condition::ballast}) {
                auto hull = Vessels::hull(ship.type, condition);
                double draught = hull.deepest();
                fits.push_back({{"ship", SHIP_TYPE(ship.type)}, {"condition", CONDITION(condition)},
                    {"stop", rounded(berth_stop_along(port, b, hull.L, hull.B, draught), 1)},
                    {"ok", berth_fits(port, b, hull.L, hull.B, draught)}});
            }
        all.push_back({{"pier", b.pier}, {"root", at(b.root)}, {"head", at(b.head)}, {"centre", at(b.centre)},
            {"normal", {rounded(b.normal.x, 4), rounded(b.normal.y, 4)}}, {"hdg_in", b.hdg_in},
            {"len", b.len}, {"fits", fits}});
    }
    return all;
}

Line moored(const PortWorld& port)
{
    Line all = Line::array();
    for (auto& m : berth_list(port.data, port.id))
        all.push_back({{"pier", m.pier}, {"c", at(m.c)}, {"hdg", m.hdg}, {"L", m.L}, {"B", rounded(m.B, 1)},
            {"side", m.side}, {"bow_out", m.bow_out}});
    return all;
}

// The shallowest water that a ship meets within the channel's edges.
double least_depth(const PortWorld& port, const PortChannel& c)
{
    double half_w = c.half_w.value_or(160), least = Waters::OPEN_SEA;
    for (size_t i = 0; i + 1 < c.pts.size(); i++) {
        dvec2 way = c.pts[i + 1] - c.pts[i], u = glm::normalize(way), right{u.y, -u.x};
        int steps = int(glm::length(way) / 20) + 1, across = int(half_w / 20) + 1;
        for (int s = 0; s <= steps; s++)
            for (int a = -across; a <= across; a++)
                least = std::min(least,
                    port.depth_m(c.pts[i] + way * (double(s) / steps) + right * (half_w * a / across)));
    }
    return least;
}

Line channel(const PortWorld& port, const PortChannel& c)
{
    Line pts = Line::array();
    double length = 0;
    for (size_t i = 0; i < c.pts.size(); i++) {
        pts.push_back(at(c.pts[i]));
        if (i) length += glm::distance(c.pts[i - 1], c.pts[i]);
    }
    Line line = {{"pts", pts}};
    put(line, "half_w", c.half_w, 1);
    line["depth"] = c.depth, line["length"] = rounded(length, 0),
    line["least"] = rounded(least_depth(port, c), 1);
    return line;
}

Line bridges(const PortWorld& port)
{
    Line all = Line::array();
    for (auto& b : PortBridge::list(port.data)) {
        Line line = {{"name", b.name}, {"a", at(b.a)}, {"b", at(b.b)}, {"span_c", at(b.span_c)},
            {"span_w", b.span_w}, {"clear", b.clear}};
        auto way = port.data.channel ? port.data.channel->pts : Polyline();
        for (size_t leg = 0; leg + 1 < way.size(); leg++)
            if (auto c = PortBridge::crossing(b, way[leg], way[leg + 1]))
                line["crossing"] = {{"leg", leg}, {"s", rounded(c->s, 1)}, {"in_span", c->in_span},
                    {"under", rounded(c->under, 2)}};
        all.push_back(line);
    }
    return all;
}

Line mark(std::string_view name, MarkKind kind, dvec2 m, const std::string& light)
{
    Line line = {{"name", name}, {"kind", MARK_KIND(kind)}, {"x", rounded(m.x, 1)}, {"y", rounded(m.y, 1)},
        {"light", light}, {"colour", LIGHT_COLOUR(light_colour(light))}};
    for (auto [from, to] : LightCharacter(light).flashes)
        line["on"].push_back({rounded(from, 3), rounded(to, 3)});
    return line;
}

Line marks(const PortWorld& port)
{
    Line all = Line::array();
    for (auto& b : port.data.buoys) all.push_back(mark(b.name, b.kind, {b.x, b.y}, b.light));
    for (auto& l : port.data.lights) all.push_back(mark(l.name, MarkKind::light, l.c, l.character));
    return all;
}

Line land(const PortWorld& port)
{
    size_t points = 0;
    double area = 0;
    for (auto& polygon : port.data.land) {
        points += polygon.size();
        double twice = 0;
        for (size_t i = 0, n = polygon.size(); i < n; i++) {
            dvec2 a = polygon[i], b = polygon[(i + 1) % n];
            twice += a.x * b.y - a.y * b.x;
        }
        area += std::abs(twice) / 2;
    }
    return {{"polygons", port.data.land.size()}, {"points", points}, {"km2", rounded(area / 1e6, 2)}};
}

Line grid(const DepthGridRef& ref, const DepthGrid& g)
{
    return {{"file", ref.file}, {"nx", g.nx}, {"ny", g.ny}, {"x0", g.x0}, {"y0", g.y0}, {"cell", g.cell},
        {"sha256", sha256(grid_bytes(g))}};
}

}

std::shared_ptr<const PortWorld> named_port(std::string_view id)
{
    auto loaded = load_port(system_folders(), id);
    if (!loaded.port) throw Refusal(loaded.why);
    return loaded.port;
}

// All that a port answers, as one object.
int port(const Options& o)
{
    if (o.words.size() != 1) throw Refusal("port: the id of one port");
    auto world = named_port(o.words[0]);
    auto& d = world->data;
    auto written = Line::parse(write_port(d));

    Line line = {{"id", world->id}, {"name", d.name}};
    if (!d.iala.empty()) line["iala"] = d.iala;
    line["origin"] = written["origin"];
    line["start"] = {{"c", at(start_point(d, d.start).value_or(dvec2(0)))}, {"hdg", d.start.hdg}};
    put(line["start"], "kn", d.start.kn, 1);
    if (d.pbg) line["pbg"] = at(*d.pbg);
    line["features"] = features(*world);
    line["piers"] = piers(*world), line["berths"] = berths(*world), line["moored"] = moored(*world);
    if (d.channel) line["channel"] = channel(*world, *d.channel);
    for (auto key : {"tss", "anchorages"})
        if (written.contains(key)) line[key] = written[key];
    if (auto all = bridges(*world); !all.empty()) line["bridges"] = all;
    line["marks"] = marks(*world), line["land"] = land(*world), line["bollards"] = world->bollards.size();
    line["grids"] = {grid(d.depth, world->coarse)};
    if (world->fine) line["grids"].push_back(grid(*d.depth2, *world->fine));
    print(line);
    return 0;
}

// What the keel finds at some points, a line each.
int depth(const Options& o)
{
    if (o.words.size() < 3 || o.words.size() % 2 == 0)
        throw Refusal("depth: a port, then x and y of each point in m");
    auto world = named_port(o.words[0]);
    std::vector<dvec2> points;
    for (size_t i = 1; i < o.words.size(); i += 2)
        points.push_back({number(o.words[i], "x"), number(o.words[i + 1], "y")});
    for (dvec2 m : points) {
        Line line;
        put(line, "x", m.x, 1), put(line, "y", m.y, 1);
        put(line, "depth", world->depth(m / SimMath::NM), 2);
        line["land"] = world->is_land(m), line["pier"] = world->pier_at_m(m);
        if (world->is_land(m)) put(line, "ground", world->ground_y(m), 1);
        print(line);
    }
    return 0;
}
