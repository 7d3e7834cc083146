#include "scenes/instruments/ecdis_ground.h"
#include "base/text.h"
#include "engine/scene/material.h"
#include "sim/port/port.h"
#include <cstdlib>

namespace {

// clang-format off
constexpr ChartInk SAFETY    {{0.02f, 0.05f, 0.14f},        {0.95f, 0.88f, 0.55f},        {0.62f, 0.5f, 0.32f, 0.9f}};
constexpr ChartInk CONTOUR   {{0.3f, 0.44f, 0.6f, 0.8f},    {0.42f, 0.52f, 0.62f, 0.6f},  {0.5f, 0.42f, 0.3f, 0.4f}};
constexpr ChartInk SHALLOW   {{0.02f, 0.04f, 0.08f},        {0.9f, 0.92f, 0.95f},         {0.45f, 0.38f, 0.28f}};
constexpr ChartInk DEEP      {{0.3f, 0.37f, 0.46f},         {0.52f, 0.6f, 0.68f},         {0.45f, 0.38f, 0.28f}};
constexpr ChartInk LAND      {{0.89f, 0.82f, 0.62f},        {0.12f, 0.1f, 0.07f}};
constexpr ChartInk SHORE     {{0.38f, 0.32f, 0.22f},        {0.3f, 0.24f, 0.15f}};
constexpr ChartInk UNKNOWN   {{0.86f, 0.88f, 0.9f},         {0.1f, 0.11f, 0.12f},         {0.07f, 0.07f, 0.07f}};
constexpr ChartInk SHADING   {WHITE,                        {0.18f, 0.2f, 0.26f}};
constexpr ChartInk STREAM    {{0.05f, 0.38f, 0.62f, 0.85f}, {0.25f, 0.42f, 0.55f, 0.8f}};
// clang-format on

Rect reach_of(std::span<const dvec2> points)
{
    dvec2 lo = points[0], hi = lo;
    for (dvec2 p : points) lo = glm::min(lo, p), hi = glm::max(hi, p);
    return {lo.x, lo.y, hi.x - lo.x, hi.y - lo.y};
}

// Through the same points, but round (Catmull-Rom): a contour has no corners. `step`: how far apart its
// points come to lie.
Polyline rounded(Polyline p, double step)
{
    // A last stretch much shorter than the others would make a kink.
    if (p.size() > 3 && glm::distance(p[p.size() - 2], p.back()) < step) p.erase(p.end() - 2);
    if (p.size() < 3) return p;
    const bool closed = p.front() == p.back();
    const size_t n = p.size() - 1;  // stretches
    auto at = [&](size_t i, int by) {
        if (closed) return p[(i + n + size_t(by)) % n];
        return p[size_t(std::clamp(long(i) + by, 0L, long(n)))];
    };
    Polyline out{p[0]};
    for (size_t i = 0; i < n; ++i) {
        const dvec2 a = at(i, -1), b = p[i], c = p[i + 1], d = at(i, 2);
        const int parts = std::clamp(int(glm::distance(b, c) / step), 1, 8);
        for (int k = 1; k <= parts; ++k) {
            const double t = double(k) / parts;
            out.push_back(0.5
                * (2. * b + (c - a) * t + (2. * a - 5. * b + 4. * c - d) * (t * t)
                    + (3. * b - a - 3. * c + d) * (t * t * t)));
        }
    }
    return out;
}

bool visible(const Rect& a, const Rect& view)
{
    return a.x <= view.right() && view.x <= a.right() && a.y <= view.bottom() && view.y <= a.bottom();
}

}

// In pieces, so that only those near the ship are drawn.
void ChartGround::add(std::vector<Line>& to, Polyline all) const
{
    constexpr size_t PIECE = 40;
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
    choose_soundings(chart);
    for (const Contour& c : chart.contours) {
        Level& level = contours.emplace_back(Level{std::atof(c.depth.c_str()), {}});
        for (const Polyline& line : c.lines) add(level.lines, rounded(thinned(line, 3.5 / scale), 8 / scale));
    }
    for (const Polyline& polygon : chart.land) {
        Polyline points = thinned(polygon, 1.5 / scale);
        if (points.size() < 3) continue;
        const Rect reach = reach_of(points);
        land.push_back({Canvas::Shape(std::move(points)), reach});
        Polyline shore = thinned(polygon, 2.2 / scale);
        shore.push_back(shore.front());
        add(coast, std::move(shore));
    }
}

// The shoalest first. A figure never lies half on land.
void ChartGround::choose_soundings(const PortChart& chart)
{
    soundings.clear();
    const double apart = 42 / scale, clear = 8 / scale;
    auto ashore = [&](dvec2 at) {
        if (!chart.port) return false;
        for (int a = 0; a < 360; a += 45) {
            const dvec2 m = (at + SimMath::vec_from_course(a, clear)) * SimMath::NM;
            if (chart.port->is_land(m) || chart.port->pier_at_m(m)) return true;
        }
        return false;
    };
    for (const Sounding& s : chart.soundings) {
        const dvec2 at{s.x, s.y};
        const bool crowded = std::ranges::any_of(soundings, [&](const Sounding& other) {
            return std::abs(other.x - at.x) < apart && std::abs(other.y - at.y) < 0.6 * apart;
        });
        if (!crowded && !ashore(at)) soundings.push_back(s);
    }
}

void ChartGround::draw_lines(
    const ChartPen& pen, const std::vector<Line>& lines, Color ink, double width) const
{
    const Rect view = pen.plane.reach(pen.area);
    const Affine to_px = pen.plane.affine();
    for (const Line& line : lines) {
        if (!visible(line.reach, view)) continue;
        px.clear();
        for (dvec2 p : line.points) px.push_back(to_px(p));
        pen.canvas.polyline(px, ink, width);
    }
}

void ChartGround::draw_water(const ChartPen& pen, const PortChart& chart, double safety) const
{
    const Affine to_px = pen.plane.affine();
    if (chart.port) {
        const DepthGrid& g = chart.port->coarse;
        const dvec2 low = dvec2(g.x0, g.y0) / SimMath::NM,
                    high = low + dvec2(g.nx - 1, g.ny - 1) * (g.cell / SimMath::NM);
        const dvec2 edge[] = {to_px(low), to_px({high.x, low.y}), to_px(high), to_px({low.x, high.y})};
        pen.canvas.rect(pen.area, pen.K(UNKNOWN));
        pen.canvas.polygon(edge, pen.K(ChartPen::GROUND));
    }
    if (depths) {
        const ChartRaster& r = chart.depth_img;
        const dvec2 across = to_px.x * (r.w / r.tex.width), down = to_px.y * (-r.h / r.tex.height);
        pen.canvas.image(depths, Affine{across, down, to_px({r.x0, r.y0 + r.h})}, pen.K(SHADING));
    }
    auto is_safety = [&](const Level& l) { return std::abs(l.depth - safety) < 0.5; };
    // On a small scale the shading tells the others.
    if (pen.range <= 6)
        for (const Level& l : contours)
            if (!is_safety(l)) draw_lines(pen, l.lines, pen.K(CONTOUR), 1);
    for (const Level& l : contours)
        if (is_safety(l)) draw_lines(pen, l.lines, pen.K(SAFETY), pen.range <= 6 ? 2.6 : 1.8);
}

void ChartGround::draw_soundings(ChartPen& pen, double safety) const
{
    if (pen.range > 6) return;
    const Affine to_px = pen.plane.affine();
    const double size = pen.range <= 3 ? 9 : 8;
    for (const Sounding& s : soundings) {
        const dvec2 at = to_px({s.x, s.y});
        if (!pen.area.contains(at)) continue;
        // Never deeper than it is
        const std::string text = s.depth < 10 ? fixed(s.depth, 1) : fixed(std::floor(s.depth));
        const double w = pen.font.width(text, size);
        if (!ChartPen::meets(pen.symbols, around(at, w, size)))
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

void ChartStream::draw(ChartPen& pen, const Waters& waters, double t)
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
                const bool rated = (int(now.first.x) + i + int(now.first.y) + j) % 2 == 0;
                if (const dvec2 kn = waters.stream(at, t); glm::length(kn) >= 0.1)
                    samples.push_back({at, kn, rated});
            }
    }
    const Color ink = pen.K(STREAM);
    for (const Sample& s : samples) {
        const dvec2 from = pen.plane.px(s.nm);
        if (!area.contains(from)) continue;
        const double kn = glm::length(s.kn);
        const dvec2 way = pen.plane.way(s.kn);
        pen.arrow(from, from + way * std::clamp(22 * kn, 9., 60.), ink, 0.6);
        if (kn >= 0.25 && s.rated)
            pen.label(from - way * 8. + dvec2(0, 3), fixed(kn, 1) + " kn", 8, ink, false, true);
    }
}
