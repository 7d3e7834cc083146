#include "scenes/shell/pictures/port_map.h"
#include "scenes/kit/palette.h"
#include "sim/port/bridges.h"
#include "sim/port/chart.h"
#include "sim/port/features.h"

using namespace SimMath;

std::vector<Canvas::Shape> land_shapes(const PortData& d, double apart)
{
    std::vector<Canvas::Shape> shapes;
    for (const Polyline& polygon : d.land) {
        std::vector<dvec2> points = thinned(polygon, apart);
        for (dvec2& p : points) p.y = -p.y;
        if (points.size() > 2) shapes.emplace_back(std::move(points));
    }
    return shapes;
}

ShellPortMap::ShellPortMap(const Folders& folders, const ScenarioRecord& record)
    : sc(record)
    , port(load_port(folders, record.port).port)
{
    hand = Hand::ignore, clips = true;
    if (port) land = land_shapes(port->data, 60);
}

void ShellPortMap::draw(Canvas& c)
{
    if (!port) return;
    const PortData& d = port->data;
    Rect all{0, 0, size().x, size().y};
    c.rect(all, Color{0.05f, 0.13f, 0.24f}.at(0.9));

    const ScenarioStart& start = sc.start ? *sc.start : d.start;
    dvec2 own = start_point(d, start).value_or(dvec2(0));
    std::vector<dvec2> goals;
    for (auto& place : {sc.spot, sc.goal})
        if (auto p = feature(d, place)) goals.push_back(*p);
    if ((sc.mission == MissionKind::pilot || sc.mission == MissionKind::pilot_entry) && d.pbg)
        goals.push_back(*d.pbg);
    dvec2 low = own, high = own;
    auto include = [&](dvec2 p) { low = min(low, p), high = max(high, p); };
    for (dvec2 p : goals) include(p);
    if (d.channel)
        for (dvec2 p : d.channel->pts) include(p);
    double span = std::max(9000.0, 1.25 * std::max(high.x - low.x, high.y - low.y));
    double k = std::min(all.w, all.h) / span;
    dvec2 middle = (low + high) / 2.0;
    auto at = [&](dvec2 p) { return size() / 2.0 + dvec2(p.x - middle.x, middle.y - p.y) * k; };

    auto clipped = c.clip(all);
    Affine place{{k, 0}, {0, k}, size() / 2.0 - dvec2(middle.x, -middle.y) * k};
    for (auto& shape : land) c.shape(shape, place, {0.55f, 0.5f, 0.38f});
    std::vector<dvec2> line;
    auto stroke = [&](const Polyline& p, Color color, double width) {
        line.clear();
        for (dvec2 q : p) line.push_back(at(q));
        if (line.size() > 1) c.polyline(line, color, width);
    };
    if (d.channel) stroke(d.channel->pts, Color{0.55f, 0.75f, 0.95f}.at(0.8), 2);
    for (auto& b : PortBridge::list(d)) c.line(at(b.a), at(b.b), {0.85f, 0.82f, 0.74f}, 2);
    if (d.tss)
        for (auto* edge : {&d.tss->north_edge, &d.tss->south_edge, &d.tss->sep_n, &d.tss->sep_s})
            stroke(*edge, Color{0.85f, 0.45f, 0.85f}.at(0.75), 1);
    for (const PortBuoy& b : d.buoys) {
        dvec2 p = at({b.x, b.y});
        if (!all.contains(p)) continue;
        c.disc(p, 1.6,
            b.col == "R"       ? Color{0.9f, 0.25f, 0.2f}
                : b.col == "G" ? Color{0.2f, 0.75f, 0.35f}
                               : Color{0.95f, 0.85f, 0.3f});
    }
    for (dvec2 p : goals) c.circle(at(p), 5, ShellUI::GOLD, 1.5);
    dvec2 o = at(own), ahead = vec_from_course(start.hdg, 1);
    ahead.y = -ahead.y;
    dvec2 side{-ahead.y, ahead.x};
    c.polygon(
        {o + ahead * 7.0, o - ahead * 3.0 + side * 3.5, o - ahead * 3.0 - side * 3.5}, {1, 0.86f, 0.45f});
    c.box(all, {.border = ShellUI::GOLD.at(0.35), .width = 1});
}
