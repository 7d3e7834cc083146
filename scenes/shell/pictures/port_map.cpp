#include "scenes/shell/pictures/port_map.h"
#include "scenes/kit/icons.h"
#include "scenes/kit/palette.h"
#include "scenes/shell/pictures/small_map.h"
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

Color color_of(const PortBuoy& b)
{
    return b.col == "R" ? Color{0.9f, 0.25f, 0.2f}
        : b.col == "G"  ? Color{0.2f, 0.75f, 0.35f}
                        : Color{0.95f, 0.85f, 0.3f};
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
    Reach reach;
    reach.add(own);
    for (dvec2 p : goals) reach.add(p);
    if (d.channel)
        for (dvec2 p : d.channel->pts) reach.add(p);
    SmallMap map{c, size()};
    map.fit(reach.middle(), dvec2(std::max(9000.0, 1.25 * std::max(reach.span().x, reach.span().y))), 0);

    auto clipped = c.clip(all);
    Affine place{{map.k, 0}, {0, map.k}, map.at({0, 0})};
    for (auto& shape : land) c.shape(shape, place, {0.55f, 0.5f, 0.38f});
    if (d.channel) map.line(d.channel->pts, Color{0.55f, 0.75f, 0.95f}.at(0.8), 2);
    for (auto& b : PortBridge::list(d)) c.line(map.at(b.a), map.at(b.b), {0.85f, 0.82f, 0.74f}, 2);
    if (d.tss)
        for (auto* edge : {&d.tss->north_edge, &d.tss->south_edge, &d.tss->sep_n, &d.tss->sep_s})
            map.line(*edge, Color{0.85f, 0.45f, 0.85f}.at(0.75), 1);
    for (const PortBuoy& b : d.buoys)
        if (map.shows({b.x, b.y})) c.disc(map.at({b.x, b.y}), 1.6, color_of(b));
    for (dvec2 p : goals) c.circle(map.at(p), 5, ShellUI::GOLD, 1.5);
    c.polygon(ShellUI::ship_shape(map.at(own), start.hdg, 6), {1, 0.86f, 0.45f});
    c.box(all, {.border = ShellUI::GOLD.at(0.35), .width = 1});
}
