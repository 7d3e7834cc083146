#include "scenes/instruments/ecdis_ground.h"
#include "base/text.h"
#include "engine/scene/material.h"
#include "sim/waters.h"
#include <cstdlib>

namespace {

// clang-format off
constexpr ChartInk SAFETY    {{0.02f, 0.05f, 0.14f},        {0.95f, 0.88f, 0.55f},        {0.62f, 0.5f, 0.32f, 0.9f}};
constexpr ChartInk CONTOUR   {{0.3f, 0.44f, 0.6f, 0.8f},    {0.42f, 0.52f, 0.62f, 0.6f},  {0.5f, 0.42f, 0.3f, 0.4f}};
constexpr ChartInk SHALLOW   {{0.02f, 0.04f, 0.08f},        {0.9f, 0.92f, 0.95f},         {0.45f, 0.38f, 0.28f}};
constexpr ChartInk DEEP      {{0.3f, 0.37f, 0.46f},         {0.52f, 0.6f, 0.68f},         {0.45f, 0.38f, 0.28f}};
constexpr ChartInk LAND      {{0.89f, 0.82f, 0.62f},        {0.12f, 0.1f, 0.07f}};
constexpr ChartInk SHORE     {{0.38f, 0.32f, 0.22f},        {0.3f, 0.24f, 0.15f}};
constexpr ChartInk SHADING   {WHITE,                        {0.18f, 0.2f, 0.26f}};
constexpr ChartInk STREAM    {{0.05f, 0.38f, 0.62f, 0.85f}, {0.25f, 0.42f, 0.55f, 0.8f}};
// clang-format on

Rect reach_of(std::span<const dvec2> points)
{
    dvec2 lo = points[0], hi = lo;
    for (dvec2 p : points) lo = glm::min(lo, p), hi = glm::max(hi, p);
    return {lo.x, lo.y, hi.x - lo.x, hi.y - lo.y};
}

// Points that lie closer together than `apart` are one.
Polyline thinned(const Polyline& line, double apart)
{
    Polyline out;
    for (dvec2 p : line)
        if (out.empty() || glm::distance(out.back(), p) >= apart) out.push_back(p);
    if (!line.empty() && out.back() != line.back()) out.push_back(line.back());
    return out;
}

bool visible(const Rect& a, const Rect& view)
{
    return a.x <= view.right() && view.x <= a.right() && a.y <= view.bottom() && view.y <= a.bottom();
}

}

// In pieces, so that only those near the ship are drawn.
void ChartGround::add(std::vector<Line>& to, const Polyline& line, bool closed) const
{
    constexpr size_t PIECE = 40;
    Polyline all = thinned(line, 1.6 / scale);
    if (closed && !all.empty()) all.push_back(all.front());
    for (size_t i = 0; i + 1 < all.size(); i += PIECE) {
        const size_t end = std::min(all.size(), i + PIECE + 1);
        std::vector<dvec2> part(all.begin() + long(i), all.begin() + long(end));
        const Rect reach = reach_of(part);
        to.push_back({std::move(part), reach});
    }
}

void ChartGround::fit(const PortChart& chart, double to)
{
    if (!depths && !chart.depth_img.empty()) {
        depths = std::make_shared<Texture>(chart.depth_img.tex);
        depths->repeat = false;
    }
    if (std::abs(to - scale) < 1e-9) return;
    scale = to;
    contours.clear(), land.clear(), coast.clear();
    for (const Contour& c : chart.contours) {
        Level& level = contours.emplace_back(Level{std::atof(c.depth.c_str()), {}});
        for (const Polyline& line : c.lines) add(level.lines, line, false);
    }
    for (const Polyline& polygon : chart.land) {
        Polyline points = thinned(polygon, 1 / scale);
        if (points.size() < 3) continue;
        const Rect reach = reach_of(points);
        land.push_back({Canvas::Shape(std::move(points)), reach});
        add(coast, polygon, true);
    }
}

void ChartGround::draw_lines(const ChartPen& pen, const std::vector<Line>& lines, Color ink, double width)
{
    const Rect view = pen.plane.reach(pen.area);
    const Affine to_px = pen.plane.affine();
    std::vector<dvec2> px;
    for (const Line& line : lines) {
        if (!visible(line.reach, view)) continue;
        px.clear();
        for (dvec2 p : line.points) px.push_back(to_px(p));
        pen.canvas.polyline(px, ink, width);
    }
}

void ChartGround::draw_water(ChartPen& pen, const PortChart& chart, double safety) const
{
    const Affine to_px = pen.plane.affine();
    if (depths) {
        const ChartRaster& r = chart.depth_img;
        const dvec2 across = to_px.x * (r.w / r.tex.width), down = to_px.y * (-r.h / r.tex.height);
        pen.canvas.image(depths, Affine{across, down, to_px({r.x0, r.y0 + r.h})}, pen.K(SHADING));
    }
    auto is_safety = [&](const Level& l) { return std::abs(l.depth - safety) < 0.5; };
    for (const Level& l : contours)
        if (!is_safety(l)) draw_lines(pen, l.lines, pen.K(CONTOUR), 1);
    for (const Level& l : contours)
        if (is_safety(l)) draw_lines(pen, l.lines, pen.K(SAFETY), 3);

    if (pen.range > 6) return;
    const double size = pen.range <= 3 ? 9 : 8;
    for (const Sounding& s : chart.soundings) {
        const dvec2 at = to_px({s.x, s.y});
        if (!pen.area.contains(at)) continue;
        const std::string text = fixed(s.depth, s.depth < 10 ? 1 : 0);
        if (!pen.is_reserved(at, text, size))
            pen.label(at, text, size, pen.K(s.depth < safety ? SHALLOW : DEEP), false, true);
    }
}

void ChartGround::draw_land(const ChartPen& pen) const
{
    const Rect view = pen.plane.reach(pen.area);
    for (const Land& l : land)
        if (visible(l.reach, view)) pen.canvas.shape(l.shape, pen.plane.affine(), pen.K(LAND));
    draw_lines(pen, coast, pen.K(SHORE), 1.3);
}

void ChartStream::draw(const ChartPen& pen, const Waters& waters, double t)
{
    const Rect& area = pen.area;
    const double spacing = std::exp2(std::round(std::log2(85 / pen.plane.scale)));
    const double half = 0.55 * std::hypot(area.right(), area.bottom()) / pen.plane.scale;
    const Key now{spacing, glm::floor((pen.plane.centre - half) / spacing),
        int(std::ceil(2 * half / spacing)) + 1, std::floor(t / 20), &waters};
    if (now != key) {
        key = now;
        samples.clear();
        for (int i = 0; i < now.n; ++i)
            for (int j = 0; j < now.n; ++j) {
                const dvec2 at = (now.first + dvec2(i, j)) * spacing;
                if (const dvec2 kn = waters.stream(at, t); glm::length(kn) >= 0.1)
                    samples.push_back({at, kn});
            }
    }
    const Color ink = pen.K(STREAM);
    for (const Sample& s : samples) {
        const dvec2 from = pen.plane.px(s.nm);
        if (!area.contains(from)) continue;
        const double kn = glm::length(s.kn);
        const dvec2 way = pen.plane.way(s.kn);
        pen.arrow(from, from + way * std::clamp(22 * kn, 9., 60.), ink);
        if (kn >= 0.25) pen.txt(from - way * 3. + dvec2(-7, 3), fixed(kn, 1), 8, ink);
    }
}
