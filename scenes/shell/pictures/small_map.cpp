#include "scenes/shell/pictures/small_map.h"
#include "scenes/kit/shell_ui.h"

using namespace ShellUI;

void SmallMap::fit(dvec2 at, dvec2 span, double margin)
{
    const dvec2 free = size - 2 * margin;
    middle = at;
    k = std::max(1e-9, std::min(free.x / span.x, free.y / span.y));
}

double SmallMap::thin(double design) const
{
    return std::max(px(design), c.pixel());
}

void SmallMap::line(std::span<const dvec2> points, Color ink, double width) const
{
    std::vector<dvec2> way;
    for (dvec2 p : points) way.push_back(at(p));
    if (way.size() > 1) c.polyline(way, ink, width);
}

void SmallMap::net(double step, Color ink) const
{
    const double rim = px(2);
    const dvec2 reach = size / (2 * k);
    for (int axis : {0, 1})
        for (double v = std::ceil((middle[axis] - reach[axis]) / step) * step; v < middle[axis] + reach[axis];
             v += step) {
            const double p = at({v, v})[axis];
            if (p <= rim || p >= size[axis] - rim) continue;
            const dvec2 a = axis ? dvec2(rim, p) : dvec2(p, rim);
            const dvec2 b = axis ? dvec2(size.x - rim, p) : dvec2(p, size.y - rim);
            c.line(a, b, ink, c.pixel());
        }
}

void SmallMap::bar(double length, std::string_view text, Color ink, double points) const
{
    const dvec2 from{px(8), size.y - px(8)};
    c.line(from, from + dvec2(length * k, 0), ink, thin(1.2));
    write(from - dvec2(0, px(3)), text, points, ink);
}

void SmallMap::north(Color ink, double scale) const
{
    const double u = px(scale);
    const dvec2 p{size.x - 14 * u, 22 * u};
    c.line(p + dvec2(0, 8 * u), p - dvec2(0, 7 * u), ink, thin(1.2));
    c.polygon({p - dvec2(0, 12 * u), p + dvec2(3.5, -4) * u, p + dvec2(-3.5, -4) * u}, ink);
    c.text(p + dvec2(0, 18 * u), "N", font(0.5, 0.3), 8.5 * u, ink, Align::centre);
}

Font SmallMap::letters() const
{
    return font(0.5, halo.a > 0 ? 0.4 : 0.3);
}

double SmallMap::width(std::string_view text, double points) const
{
    return letters().width(text, px(points));
}

void SmallMap::write(dvec2 p, std::string_view text, double points, Color ink) const
{
    const double s = px(points);
    p.x = std::clamp(p.x, px(3), std::max(px(3), size.x - px(3) - width(text, points)));
    p.y = std::clamp(p.y, s + px(2), std::max(s + px(2), size.y - px(4)));
    if (halo.a > 0)
        c.text(p, text, letters(), s, ink, halo, px(1.2));
    else
        c.text(p, text, letters(), s, ink);
}
