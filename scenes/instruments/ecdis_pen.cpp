#include "scenes/instruments/ecdis_pen.h"
#include "base/sim_math.h"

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

bool ChartPen::meets(const std::vector<Rect>& list, const Rect& r)
{
    return std::ranges::any_of(list, [&](const Rect& other) { return other.meets(r); });
}

// To the right and below by choice, else wherever it covers nothing; at worst over a symbol.
std::optional<dvec2> ChartPen::beside(dvec2 symbol, dvec2 size, double gap)
{
    for (bool strict : {true, false})
        for (dvec2 side : {dvec2(1, 1), {1, -1}, {-1, 1}, {-1, -1}}) {
            const dvec2 middle = symbol + side * (dvec2(gap, side.y > 0 ? 4 : 6) + size / 2.);
            const Rect r = around(middle, size.x, size.y);
            const bool hidden
                = meets(covered, r) || meets(symbols, r) || r.x < area.x || r.right() > area.right();
            if (meets(written, r.grown(1)) || (strict && hidden)) continue;
            written.push_back(r);
            return r.at();
        }
    return {};
}

void ChartPen::name(dvec2 corner, std::string_view text, double size, Color ink) const
{
    size = readable(size);
    const dvec2 at = corner + dvec2(0, 0.85 * size);
    if (const Color rim = K(HALO); rim.a > 0)
        canvas.text(at, text, font, size, ink, rim, 2);
    else
        canvas.text(at, text, font, size, ink);
}

void ChartPen::name_beside(dvec2 symbol, std::string_view text, double size, Color ink, double gap)
{
    size = readable(size);
    if (const auto at = beside(symbol, {font.width(text, size), size}, gap)) name(*at, text, size, ink);
}

bool ChartPen::label(dvec2 at, std::string_view text, double size, Color ink, bool halo, bool centred)
{
    size = readable(size);
    const double w = font.width(text, size);
    const Rect r{at.x - (centred ? w / 2 : 0), at.y - 0.85 * size, w, size};
    if (meets(written, r.grown(2))) return false;
    written.push_back(r);
    if (halo)
        name(r.at(), text, size, ink);
    else
        canvas.text(r.at() + dvec2(0, 0.85 * size), text, font, size, ink);
    return true;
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
