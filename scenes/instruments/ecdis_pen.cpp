#include "scenes/instruments/ecdis_pen.h"
#include "base/sim_math.h"
#include <optional>

Affine ChartPlane::affine() const
{
    const double c = scale * std::cos(turn), s = scale * std::sin(turn);
    Affine a{{c, -s}, {-s, -c}, {0, 0}};
    a.at = anchor - a(centre);
    return a;
}

dvec2 ChartPlane::nm(dvec2 p) const
{
    const dvec2 d = (p - anchor) / scale;
    const double c = std::cos(turn), s = std::sin(turn);
    return centre + dvec2(d.x * c - d.y * s, -d.x * s - d.y * c);
}

dvec2 ChartPlane::way(dvec2 nm) const
{
    const Affine a = affine();
    return glm::normalize(a.x * nm.x + a.y * nm.y);
}

Rect ChartPlane::reach(const Rect& r) const
{
    dvec2 lo = nm(r.at()), hi = lo;
    for (dvec2 corner : {dvec2(r.right(), r.y), dvec2(r.x, r.bottom()), dvec2(r.right(), r.bottom())})
        lo = glm::min(lo, nm(corner)), hi = glm::max(hi, nm(corner));
    return {lo.x, lo.y, hi.x - lo.x, hi.y - lo.y};
}

Color ChartPen::K(const ChartInk& i) const
{
    return hour == TimeOfDay::day ? i.day : hour == TimeOfDay::dusk ? i.dusk : i.night;
}

Rect ChartPen::box(dvec2 at, std::string_view text, double size, bool centred) const
{
    const double w = font.width(text, size);
    return {at.x - (centred ? w / 2 : 0), at.y - 0.85 * size, w, size};
}

bool ChartPen::label(dvec2 at, std::string_view text, double size, Color ink, bool halo, bool centred)
{
    size = readable(size);
    const Rect r = box(at, text, size, centred);
    const Rect apart = r.grown(2);
    for (const Rect& other : written)
        if (apart.meets(other)) return false;
    written.push_back(r);
    const Align align = centred ? Align::centre : Align::left;
    const Color rim = halo ? K(HALO) : CLEAR;
    if (rim.a > 0)
        canvas.text(at, text, font, size, ink, rim, 2, align);
    else
        canvas.text(at, text, font, size, ink, align);
    return true;
}

void ChartPen::reserve(dvec2 at, std::string_view text, double size)
{
    kept_free.push_back(box(at, text, readable(size), false));
}

bool ChartPen::is_reserved(dvec2 at, std::string_view text, double size) const
{
    const Rect r = box(at, text, readable(size), true).grown(2);
    return std::any_of(kept_free.begin(), kept_free.end(), [&](const Rect& other) { return r.meets(other); });
}

void ChartPen::txt(dvec2 at, std::string_view text, double size, Color ink, Align align) const
{
    canvas.text(at, text, font, readable(size), ink, align);
}

// The part of a line, 0 to 1, that lies within a rectangle.
static std::optional<dvec2> seen(dvec2 a, dvec2 b, const Rect& r)
{
    double from = 0, to = 1;
    const dvec2 d = b - a, lo = r.at() - a, hi = lo + r.size();
    for (int i = 0; i < 2; ++i) {
        if (std::abs(d[i]) < 1e-9) {
            if (lo[i] > 0 || hi[i] < 0) return {};
            continue;
        }
        const auto [near, far] = std::minmax({lo[i] / d[i], hi[i] / d[i]});
        from = std::max(from, near), to = std::min(to, far);
    }
    if (from >= to) return {};
    return dvec2(from, to);
}

void ChartPen::line(dvec2 a, dvec2 b, Color c, double width) const
{
    if (const auto part = seen(a, b, area.grown(width)))
        canvas.line(a + (b - a) * part->x, a + (b - a) * part->y, c, width);
}

// Cut into equal pieces, every other one drawn.
void ChartPen::dash(dvec2 a, dvec2 b, Color c, double width, double dash) const
{
    const double length = glm::distance(a, b);
    const auto part = length < 1 ? std::nullopt : seen(a, b, area.grown(dash));
    if (!part) return;
    const double n = std::max(1., std::floor(length / dash));
    const dvec2 piece = (b - a) / n;
    for (double i = 2 * std::floor(part->x * n / 2); i < std::min(n, part->y * n); i += 2)
        canvas.line(a + piece * i, a + piece * (i + 1), c, width);
}

void ChartPen::arrow(dvec2 a, dvec2 b, Color c, double head) const
{
    if (glm::distance(a, b) < 1e-6) return;
    const dvec2 u = glm::normalize(b - a) * head, side{-u.y, u.x};
    canvas.line(a, b, c, 0.4 + 1.2 * head);
    canvas.polygon({b + u * 3., b - u * 6. + side * 4., b - u * 6. - side * 4.}, c);
}

void ChartPen::anchor_glyph(dvec2 m, double r, Color c) const
{
    canvas.line(m + dvec2(0, -r), m + dvec2(0, 0.8 * r), c, 1.6);
    canvas.line(m + dvec2(-0.45, -0.55) * r, m + dvec2(0.45, -0.55) * r, c, 1.4);
    canvas.arc(m + dvec2(0, 0.1 * r), 0.7 * r, 20 * SimMath::DEG, 160 * SimMath::DEG, c, 1.6);
    canvas.circle(m + dvec2(0, -1.12 * r), 0.22 * r, c, 1.2);
}
