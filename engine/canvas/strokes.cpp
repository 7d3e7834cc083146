/*
 * Turns lines, arcs and circles into strips of triangles whose edges fade out over a pixel. The
 * public methods convert their points to real pixels and pass them to stroke(), which drops points
 * lying too close, picks the inks and walks along the line. Strip does the geometry: section()
 * adds a cross-section and joins it to the last one, corner() decides between a mitre and a
 * rounding, and straight() handles a line of two points by itself.
 */
#include "engine/canvas/canvas.h"
#include "engine/canvas/chords.h"
#include <cmath>

// Lines, as strips of cross-sections in real pixels. Each section has four points: two where the line is
// solid, two a pixel further out where it has faded away.
namespace {

constexpr double SHARPEST = 2;  // a corner's mitre, in half widths; beyond it is rounded
constexpr double THIN = 0.65;   // px, half a line's width up to which it has no flat middle

double dot(dvec2 a, dvec2 b)
{
    return a.x * b.x + a.y * b.y;
}
double length(dvec2 a)
{
    return std::sqrt(dot(a, a));
}
// For a direction of (1, 0) this is (0, -1), which is up, as y grows downwards.
dvec2 left_of(dvec2 d)
{
    return {d.y, -d.x};
}

}

// How many straight pieces an arc needs so that none strays more than `off` pixels from it. At
// scale 1 and radius 12, off is 0.12, a step is 2 * acos(0.99) = 0.283, and a full turn takes 23.
// For a radius below `off` the quotient is 1 and a step is half a turn, so a radius of 0 does no
// harm.
int chords(double scale, double r, double angle, int least)
{
    const double off = 0.12 * std::max(scale, 0.67);
    const double step = 2 * std::acos(1 - std::min(off / std::max(r, off), 1.));
    return std::clamp(int(std::ceil(std::abs(angle) / step)), least, 720);
}

struct Canvas::Strip {
    Canvas& canvas;
    uint32_t solid, faded;
    double half;
    uint32_t first[4] = {}, last[4] = {};
    bool begun = false;

    // With half = 1.5 the line is solid up to 1 and gone at 2, so its edge appears at 1.5.
    double inner() const { return half > THIN ? half - 0.5 : 0; }

    // l and r: to the left and right edge, in half widths.
    void section(dvec2 p, dvec2 l, dvec2 r, bool visible = true)
    {
        const double in = inner(), out = half + 0.5;
        const uint32_t ink = visible ? solid : faded;
        uint32_t now[4] = {canvas.vertex(p + l * out, faded), canvas.vertex(p + l * in, ink), 0,
            canvas.vertex(p + r * out, faded)};
        // A thin line has no middle: both solid points are the same vertex, and join() leaves out
        // the face between them.
        now[2] = in > 0 ? canvas.vertex(p + r * in, ink) : now[1];
        if (begun) join(now);
        std::copy(now, now + 4, begun ? last : first);
        // The first section lands in both arrays: `last` moves on, while `first` waits for a
        // closed line to come round.
        std::copy(now, now + 4, last);
        begun = true;
    }

    void join(const uint32_t* now)
    {
        canvas.quad(last[0], last[1], now[1], now[0]);
        if (now[1] != now[2]) canvas.quad(last[1], last[2], now[2], now[1]);
        canvas.quad(last[2], last[3], now[3], now[2]);
    }

    // Between two points alone: a face with a rim, as others have.
    void straight(dvec2 a, dvec2 b, dvec2 way)
    {
        const dvec2 l = left_of(way), soft = way * std::min(0.5, length(b - a) / 2), end = way * 0.5;
        const double in = inner(), out = half + 0.5;
        // The numbers v to v + 3 and i to i + 3 below rely on the corners being added in a ring,
        // the inner ones in the same order as the outer.
        const uint32_t v = canvas.vertex(a - end + l * out, faded);
        canvas.vertex(b + end + l * out, faded);
        canvas.vertex(b + end - l * out, faded);
        canvas.vertex(a - end - l * out, faded);
        const uint32_t i = canvas.vertex(a + soft + l * in, solid);
        canvas.vertex(b - soft + l * in, solid);
        if (in > 0) {
            canvas.vertex(b - soft - l * in, solid), canvas.vertex(a + soft - l * in, solid);
            canvas.quad(i, i + 1, i + 2, i + 3);
            for (uint32_t k = 0; k < 4; ++k) canvas.quad(v + k, v + (k + 1) % 4, i + (k + 1) % 4, i + k);
        } else {
            canvas.quad(v, v + 1, i + 1, i), canvas.quad(v + 2, v + 3, i, i + 1);
            // The solid part is a mere line here, so each end is closed by a triangle.
            canvas.indices.insert(canvas.indices.end(), {v + 1, v + 2, i + 1, v + 3, v, i});
        }
    }

    void corner(dvec2 p, dvec2 before, dvec2 after, double room)
    {
        const dvec2 n0 = left_of(before), n1 = left_of(after);
        const double c = dot(before, after);
        const dvec2 mitre = c > -0.999 ? (n0 + n1) / (1 + c) : n0;
        // The mitre is sqrt(2 / (1 + c)) half widths long: 1.41 at a right angle, and 2 where the
        // line turns by 120 degrees. Sharper turns go on to the rounding.
        if (length(mitre) <= SHARPEST) return section(p, mitre, -mitre);

        // The outer side goes round in steps; the inner one stays where both edges meet, if they get that
        // far.
        const bool turns_right = before.x * after.y - before.y * after.x > 0;
        // The inner edges meet only if the mitre is shorter than the shorter neighbouring piece;
        // otherwise the fan turns about the point itself.
        const dvec2 inner = length(mitre) * half < room ? mitre : dvec2(0, 0);
        const double from = std::atan2(n0.y, n0.x);
        double by = std::acos(std::clamp(c, -1., 1.));
        if (!turns_right) by = -by;
        const int steps = chords(canvas.base_scale, half, by);
        for (int i = 0; i <= steps; ++i) {
            const double a = from + by * i / steps;
            const dvec2 n{std::cos(a), std::sin(a)};
            turns_right ? section(p, n, -inner) : section(p, inner, -n);
        }
    }
};

// Expects points and width in real pixels. Fewer than two distinct points draw nothing, and a
// closed line of two is drawn as an open one.
void Canvas::stroke(std::span<const dvec2> points, Color color, double width, bool closed)
{
    // Points closer than a third of a pixel add nothing but triangles.
    scratch.clear();
    for (dvec2 p : points)
        if (scratch.empty() || length(p - scratch.back()) > 0.3) scratch.push_back(p);
    // The last point may have been dropped as too close. It replaces the last one kept, so that
    // the line ends exactly where asked: 0, 5, 5.2 becomes 0, 5.2.
    if (!closed && scratch.size() > 1) scratch.back() = points.back();
    // A closed line that repeats its start would otherwise have a tiny last piece.
    if (closed && scratch.size() > 2 && length(scratch.front() - scratch.back()) < 0.3) scratch.pop_back();
    const std::vector<dvec2>& p = scratch;
    const size_t n = p.size();
    if (n < 2) return;
    closed = closed && n > 2;

    start(nullptr);
    const size_t first = indices.size();
    const double visible = std::min(width, 1.);  // thinner than a pixel: fainter, not thinner
    // A width of 0.4 is drawn one pixel wide at 0.4 of the opacity. The faded ink keeps the colour
    // and lowers only the opacity, so edges don't darken.
    Strip strip{*this, ink(color, visible), ink(color, 0), std::max(width, 1.) / 2};
    // Neighbouring points never coincide after the thinning above, so this doesn't divide by zero.
    auto way = [&](size_t i) { return (p[(i + 1) % n] - p[i]) / length(p[(i + 1) % n] - p[i]); };
    auto room = [&](size_t i) {
        return std::min(length(p[(i + 1) % n] - p[i]), length(p[i] - p[(i + n - 1) % n]));
    };

    if (n == 2) {
        strip.straight(p[0], p[1], way(0));
    } else if (closed) {
        strip.corner(p[0], way(n - 1), way(0), room(0));
        for (size_t i = 1; i < n; ++i) strip.corner(p[i], way(i - 1), way(i), room(i));
        // From the last corner back to the first section.
        strip.join(strip.first);
    } else {
        const dvec2 a = way(0), b = way(n - 2);
        const double soft = std::min(0.5, length(p[1] - p[0]) / 2);
        // The ends fade as the sides do: an invisible section half a pixel outside, a solid one
        // half a pixel inside.
        strip.section(p[0] - a * 0.5, left_of(a), -left_of(a), false);
        strip.section(p[0] + a * soft, left_of(a), -left_of(a));
        for (size_t i = 1; i + 1 < n; ++i) strip.corner(p[i], way(i - 1), way(i), room(i));
        strip.section(p[n - 1] - b * std::min(0.5, length(p[n - 1] - p[n - 2]) / 2), left_of(b), -left_of(b));
        strip.section(p[n - 1] + b * 0.5, left_of(b), -left_of(b), false);
    }
    clip_from(first);
}

// A thin level line at y = 10.2 is moved to 10.5, the middle of its row, and an upright one
// likewise in x. Slanting or wider lines stay where they are.
void Canvas::line(dvec2 a, dvec2 b, Color color, double width)
{
    dvec2 ends[2] = {px(a), px(b)};
    const double w = width * unit();
    // A hairline along the pixels would smear over two rows.
    if (w <= 1.25)
        for (int i : {0, 1})
            if (std::abs(ends[0][i] - ends[1][i]) < 1e-6)
                ends[0][i] = ends[1][i] = std::floor(ends[0][i]) + 0.5;
    stroke(ends, color, w, false);
}

// Fills `path`, not `scratch`: stroke() empties `scratch` while it is still reading the points it
// was given.
void Canvas::polyline(std::span<const dvec2> points, Color color, double width, bool closed)
{
    path.clear();
    for (dvec2 p : points) path.push_back(px(p));
    stroke(path, color, width * unit(), closed);
}

void Canvas::dashes(dvec2 a, dvec2 b, Color color, double width, double dash, double gap)
{
    const double whole = length(b - a);
    if (whole <= 0 || dash <= 0) return;
    const dvec2 way = (b - a) / whole;
    const double least = pixel() / 2;  // a dash shorter than that would only cost triangles
    // With a length of 10, a dash of 4 and a gap of 2, dashes run from 0 to 4 and from 6 to 10.
    // The step has a lower bound for both parts, so the loop advances even without a gap, and the
    // last dash is cut at the end.
    for (double at = 0; at < whole; at += std::max(dash, least) + std::max(gap, least))
        line(a + way * at, a + way * std::min(at + dash, whole), color, width);
}

void Canvas::arc(dvec2 c, double r, double from, double to, Color color, double width)
{
    const int n = chords(base_scale, r * unit(), to - from);
    path.clear();
    // n pieces need n + 1 points, as both ends belong to the arc.
    for (int i = 0; i <= n; ++i) {
        const double a = from + (to - from) * i / n;
        path.push_back(px(c + dvec2(std::cos(a), std::sin(a)) * r));
    }
    stroke(path, color, width * unit(), false);
}

void Canvas::circle(dvec2 c, double r, Color color, double width)
{
    const double turn = 2 * std::acos(-1.);
    const int n = chords(base_scale, r * unit(), turn);
    path.clear();
    // Only n points: the closed stroke leads from the last back to the first.
    for (int i = 0; i < n; ++i)
        path.push_back(px(c + dvec2(std::cos(turn * i / n), std::sin(turn * i / n)) * r));
    stroke(path, color, width * unit(), true);
}
