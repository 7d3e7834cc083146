// What people have laid out on the water: channels, lanes, anchorages, marks; and the graticule.
#include "base/sim_math.h"
#include "base/text.h"
#include "scenes/instruments/ecdis_ground.h"
#include "sim/port/bridges.h"
#include <fmt/format.h>

using SimMath::NM;

namespace {

// clang-format off
constexpr ChartInk CHANNEL {{0.25f, 0.3f, 0.38f, 0.9f}, {0.45f, 0.38f, 0.3f}};
constexpr ChartInk BRIDGE  {{0.25f, 0.22f, 0.18f},      {0.8f, 0.76f, 0.66f},         {0.5f, 0.4f, 0.28f}};
constexpr ChartInk GRID    {{0.4f, 0.5f, 0.62f, 0.6f},  {0.4f, 0.48f, 0.56f, 0.5f},   {0.35f, 0.28f, 0.2f, 0.5f}};
constexpr ChartInk DEGREES {{0.2f, 0.28f, 0.38f},       {0.58f, 0.65f, 0.72f},        {0.42f, 0.34f, 0.24f}};
// clang-format on

void dashed(const ChartPen& pen, const Polyline& m, Color ink, double width, double dash, bool closed = false)
{
    for (size_t i = 1; i < m.size() + closed; ++i)
        pen.dash(pen.plane.px(m[i - 1] / NM), pen.plane.px(m[i % m.size()] / NM), ink, width, dash);
}

void channel(const ChartPen& pen, const PortChannel& c)
{
    for (size_t i = 1; i < c.pts.size(); ++i) {
        const dvec2 a = c.pts[i - 1], b = c.pts[i];
        if (glm::distance(a, b) < 1e-3) continue;
        const dvec2 side = SimMath::right_of(glm::normalize(b - a)) * c.half_w.value_or(0);
        for (dvec2 by : {side, -side})
            pen.dash(pen.plane.px((a + by) / NM), pen.plane.px((b + by) / NM), pen.K(CHANNEL), 1.2, 7);
    }
}

void bridge(ChartPen& pen, const PortBridge::BridgeSpan& b)
{
    const Color magenta = pen.K(ChartPen::MAGENTA);
    const dvec2 u = pen.plane.way(b.u), tick = dvec2(-u.y, u.x) * 6.;
    pen.line(pen.plane.px(b.a / NM), pen.plane.px(b.b / NM), pen.K(BRIDGE), 3);
    for (double side : {-0.5, 0.5}) {
        const dvec2 end = pen.plane.px((b.span_c + b.u * b.span_w * side) / NM);
        pen.line(end - tick, end + tick, magenta, 2);
    }
    const dvec2 at = pen.plane.px(b.span_c / NM) + tick * 1.6 + dvec2(20, 0);
    if (pen.range <= 6 && pen.near(at))
        pen.label(at, fmt::format("{} · VERT CL {} m", b.name, fixed(b.clear)), 9, magenta, true);
}

void lane(const ChartPen& pen, const Polyline& m, double sense)
{
    constexpr double HALF = 0.35;  // nm
    for (size_t i = 1; i < m.size(); ++i) {
        if (glm::distance(m[i - 1], m[i]) < 1e-3) continue;
        const dvec2 middle = (m[i - 1] + m[i]) / (2 * NM);
        const dvec2 along = glm::normalize(m[i] - m[i - 1]) * HALF * sense;
        const dvec2 from = pen.plane.px(middle - along), to = pen.plane.px(middle + along);
        if (pen.near(from) || pen.near(to)) pen.arrow(from, to, pen.K(ChartPen::MAGENTA).at(0.85));
    }
}

void lanes(const ChartPen& pen, const PortTss& t)
{
    const Color magenta = pen.K(ChartPen::MAGENTA);
    std::vector<dvec2> zone;
    for (dvec2 p : t.sep_n) zone.push_back(pen.plane.px(p / NM));
    for (size_t i = t.sep_s.size(); i-- > 0;) zone.push_back(pen.plane.px(t.sep_s[i] / NM));
    if (zone.size() >= 3) pen.canvas.polygon(zone, magenta.at(0.16));
    dashed(pen, t.north_edge, magenta, 1.4, 9);
    dashed(pen, t.south_edge, magenta, 1.4, 9);
    lane(pen, t.eb_lane, 1);
    lane(pen, t.wb_lane, -1);
}

void anchorage(ChartPen& pen, const PortAnchorage& a)
{
    if (a.pts.empty()) return;
    const Color magenta = pen.K(ChartPen::MAGENTA);
    dashed(pen, a.pts, magenta, 1.4, 6, true);
    dvec2 sum{0, 0};
    for (dvec2 p : a.pts) sum += p;
    const dvec2 middle = pen.plane.px(sum / (double(a.pts.size()) * NM));
    if (pen.near(middle)) {
        pen.anchor_glyph(middle, 9, magenta);
        pen.name_beside(middle, a.name, 10, magenta, 12);
    }
    if (pen.range > 3) return;
    for (const AnchorSpot& s : a.spots) {
        const dvec2 at = pen.plane.px(s.c / NM);
        if (!pen.near(at)) continue;
        pen.canvas.circle(at, 5, magenta.at(0.8), 1.2);
        pen.label(at + dvec2(8, -5), s.name, 9, magenta);
    }
}

void pilots(ChartPen& pen, dvec2 at)
{
    const Color magenta = pen.K(ChartPen::MAGENTA);
    if (!pen.near(at)) return;
    pen.canvas.circle(at, 9, magenta, 1.6);
    pen.txt(at + dvec2(0, 4), "P", 11, magenta, Align::centre);
    pen.name_beside(at, "PILOT BOARDING", 9, magenta, 12);
}

}

void draw_harbour_plan(ChartPen& pen, const PortData& d)
{
    if (d.channel) channel(pen, *d.channel);
    for (const auto& b : PortBridge::list(d)) bridge(pen, b);
    if (d.tss) lanes(pen, *d.tss);
    for (const PortAnchorage& a : d.anchorages) anchorage(pen, a);
    if (d.pbg) pilots(pen, pen.plane.px(*d.pbg / NM));
}

// Whole minutes of the chart's latitude and longitude, not whole minutes from its origin: a navigator reads
// positions off these lines.
Graticule::Graticule(ChartPen& pen, GeoPoint origin)
{
    const double step = pen.range <= 3 ? 1 : pen.range <= 12 ? 5 : 10;  // minutes
    const double narrow = std::cos(origin.lat * SimMath::DEG);          // nm in a minute of longitude
    const Rect view = pen.plane.reach(pen.area);
    constexpr double FOOT = 24, SIZE = 10;  // units; the bridge's last line of text stands below
    const double lat0 = origin.lat * 60, lon0 = origin.lon * 60;

    auto name = [&](dvec2 at, std::string text) {
        const Rect box{at.x - 3, at.y - SIZE - 1, pen.font.width(text, SIZE) + 6, SIZE + 5};
        if (ChartPen::meets(pen.covered, box) || ChartPen::meets(pen.written, box) || box.y < 0
            || box.right() > pen.area.right())
            return;
        pen.written.push_back(box);
        names.push_back({at, std::move(text)});
    };
    const bool named = pen.plane.turn == 0;
    lines.reserve(32), names.reserve(32);
    for (double m = std::ceil((lat0 + view.y) / step) * step; m <= lat0 + view.bottom(); m += step) {
        const dvec2 a = pen.plane.px({view.x, m - lat0}), b = pen.plane.px({view.right(), m - lat0});
        lines.emplace_back(a, b);
        if (named) name({pen.area.x + 4, a.y - 3}, latitude_text(m / 60));
    }
    for (double m = std::ceil((lon0 + view.x / narrow) / step) * step; m <= lon0 + view.right() / narrow;
         m += step) {
        const double x = (m - lon0) * narrow;
        const dvec2 a = pen.plane.px({x, view.y}), b = pen.plane.px({x, view.bottom()});
        lines.emplace_back(a, b);
        if (named) name({a.x + 3, pen.area.bottom() - FOOT}, longitude_text(m / 60));
    }
}

void Graticule::draw(const ChartPen& pen) const
{
    for (const auto& [a, b] : lines) pen.line(a, b, pen.K(GRID), 1);
    for (const Name& n : names)
        pen.canvas.text(n.at, n.text, pen.font, 10, pen.K(DEGREES), pen.K(ChartPen::GROUND), 2);
}
