#include "scenes/shell/pictures/career_icon.h"
#include "base/sim_math.h"
#include "scenes/kit/icons.h"
#include "scenes/kit/shell_ui.h"

using namespace ShellUI;

namespace {

constexpr Color CLOTH = hex(0x101E36);

Rect box_at(dvec2 at, dvec2 size)
{
    return {at.x, at.y, size.x, size.y};
}

// The emblem's radius is 1; its lines are as wide as the medal asks.
struct Pen {
    Canvas& c;
    dvec2 middle;
    double r, wide;
    Color ink, ground;
    bool earned;

    dvec2 at(double x, double y) const { return middle + dvec2(x, y) * r; }
    void line(double x0, double y0, double x1, double y1) const { c.line(at(x0, y0), at(x1, y1), ink, wide); }
    void ring(double radius, double w = 1) const { c.circle(middle, radius * r, ink, wide * w); }
    void ship(double x, double y, double heading, double l, double opacity = 1) const
    {
        c.polygon(ship_shape(at(x, y), heading, l * r), ink.faded(opacity));
    }
};

void clock_face(const Pen& p)
{
    p.ring(1);
    p.line(0, 0, 0, -0.75);
    p.line(0, 0, 0.55, 0);
}

void wheel(const Pen& p)
{
    p.ring(0.8);
    for (int i = 0; i < 6; ++i) {
        const double a = i * SimMath::PI / 3;
        p.line(0, 0, 1.15 * std::sin(a), 1.15 * std::cos(a));
    }
    p.c.disc(p.middle, 0.2 * p.r, p.ink);
}

void bearing(const Pen& p)
{
    p.c.circle(p.middle, p.r, p.ink.faded(0.4), p.wide);
    p.line(-0.6, 0.7, 0.45, -0.45);
    p.ship(0.55, -0.55, 160, 0.42);
}

void fog(const Pen& p)
{
    for (int row = -1; row <= 1; ++row) {
        dvec2 wave[9];
        for (int i = 0; i < 9; ++i) wave[i] = p.at(-1 + 0.25 * i, 0.55 * row + 0.13 * std::sin(1.57 * i));
        p.c.polyline(wave, p.ink, p.wide);
    }
}

void moon(const Pen& p)
{
    p.c.disc(p.at(-0.1, 0), 0.8 * p.r, p.ink);
    p.c.disc(p.at(0.28, -0.18), 0.7 * p.r, p.ground);
    p.c.disc(p.at(0.55, -0.35), 0.13 * p.r, p.ink);
}

void buoy(const Pen& p)
{
    const Color ring = p.earned ? hex(0xE2543F) : p.ink;
    p.c.circle(p.middle, 0.8 * p.r, ring, 0.35 * p.r);
    for (int i = 0; i < 4; ++i) {
        const double a = SimMath::PI / 4 + i * SimMath::PI / 2;
        const dvec2 way(std::cos(a), std::sin(a));
        p.c.line(p.middle + way * (0.62 * p.r), p.middle + way * (0.98 * p.r), p.earned ? INK : p.ground,
            0.26 * p.r);
    }
}

void check(const Pen& p)
{
    const dvec2 tick[] = {p.at(-0.75, 0.05), p.at(-0.2, 0.6), p.at(0.8, -0.6)};
    p.c.polyline(tick, p.ink, 1.4 * p.wide);
}

void calendar(const Pen& p)
{
    const dvec2 page[] = {p.at(-0.8, -0.7), p.at(0.8, -0.7), p.at(0.8, 0.8), p.at(-0.8, 0.8)};
    p.c.polyline(page, p.ink, p.wide, true);
    p.line(-0.8, -0.3, 0.8, -0.3);
    p.c.rect(box_at(p.at(0.05, 0.05), dvec2(0.42 * p.r)), p.ink);
}

void seven(const Pen& p)
{
    for (int i = 0; i < 7; ++i) {
        const double x = -0.9 + 0.3 * i;
        p.c.line(p.at(x, 0.75), p.at(x, 0.45 - 0.2 * i), p.ink, 0.17 * p.r);
    }
}

void ships(const Pen& p)
{
    p.ship(-0.42, 0.2, 45, 0.62);
    p.ship(0.5, 0.1, 315, 0.62, 0.7);
}

void star(const Pen& p)
{
    dvec2 points[10];
    for (int i = 0; i < 10; ++i) {
        const double a = i * SimMath::PI / 5, far = i % 2 ? 0.42 : 1;
        points[i] = p.at(far * std::sin(a), -far * std::cos(a));
    }
    p.c.polygon(points, p.ink);
}

void trials(const Pen& p)
{
    p.c.arc(p.middle, 0.8 * p.r, -1.25 * SimMath::PI, 0.35 * SimMath::PI, p.ink, p.wide);
    p.ship(-0.1, 0.8, 90, 0.45);
}

void cap(const Pen& p)
{
    p.c.polygon({p.at(-1, -0.2), p.at(-0.55, -0.65), p.at(0, -0.78), p.at(0.55, -0.65), p.at(1, -0.2),
                    p.at(0.62, 0.08), p.at(-0.62, 0.08)},
        p.ink);
    p.c.rect(box_at(p.at(-0.62, 0.08), dvec2(1.24, 0.26) * p.r), p.ground);
    const dvec2 peak[] = {p.at(-0.66, 0.38), p.at(-0.35, 0.6), p.at(0.35, 0.6), p.at(0.66, 0.38)};
    p.c.polyline(peak, p.ink, 1.5 * p.wide);
}

constexpr std::pair<std::string_view, void (*)(const Pen&)> EMBLEMS[]
    = {{"clock", clock_face}, {"wheel", wheel}, {"bearing", bearing}, {"fog", fog}, {"moon", moon},
        {"buoy", buoy}, {"check", check}, {"calendar", calendar}, {"seven", seven}, {"ships", ships},
        {"star", star}, {"trials", trials}, {"cap", cap}};

}

ShoulderBoard::ShoulderBoard(int n, dvec2 size)
    : stripes(n)
{
    least = {px(size.x), px(size.y)};
    hand = Hand::ignore;
}

void ShoulderBoard::draw(Canvas& c)
{
    const double w = std::min(size().x, 0.42 * size().y), h = std::min(size().y, w / 0.42);
    const dvec2 from = (size() - dvec2(w, h)) / 2.;
    const auto at = [&](double x, double y) { return from + dvec2(x * w, y * h); };
    const dvec2 cloth[] = {at(0.5, 0), at(1, 0.16), at(1, 1), at(0, 1), at(0, 0.16)};
    c.polygon(cloth, CLOTH);
    c.polyline(cloth, GOLD.at(0.85), std::max(c.pixel(), 0.035 * w), true);
    c.disc(at(0.5, 0.152), 0.11 * w, GOLD);
    c.disc(at(0.5, 0.152), 0.05 * w, CLOTH);

    const auto bar = [&](double foot, double high) {
        c.rect(box_at(at(0.12, foot - high), dvec2(0.76 * w, high * h)), GOLD);
    };
    constexpr double HIGH = 0.055, STEP = HIGH + 0.035;
    if (stripes == 0) return bar(0.92, 0.45 * HIGH);
    for (int i = 0; i < stripes; ++i) bar(0.92 - STEP * i, HIGH);
    const dvec2 top = at(0.5, 0.92 - STEP * stripes - 0.07);
    const double half = 0.17 * w;
    c.polygon({top - dvec2(0, half), top + dvec2(0.75 * half, 0), top + dvec2(0, half),
                  top - dvec2(0.75 * half, 0)},
        GOLD);
}

Medal::Medal(std::string_view e, bool has, double size)
    : emblem(e)
    , earned(has)
{
    least = dvec2(px(size));
    hand = Hand::ignore;
}

void Medal::draw(Canvas& c)
{
    const dvec2 middle = size() / 2.;
    const double R = std::min(middle.x, middle.y), r = 0.52 * R;
    c.disc(middle, 0.96 * R, NAVY.at(earned ? 0.9f : 0.5f));
    c.circle(middle, 0.9 * R, earned ? GOLD : DIM.at(0.45f), std::max(c.pixel(), 0.09 * R));
    const Pen pen{
        c, middle, r, std::max(c.pixel(), 0.08 * R), earned ? GOLD_LIGHT : DIM.at(0.55f), NAVY, earned};
    for (auto& [key, draw_it] : EMBLEMS)
        if (key == emblem) return draw_it(pen);
    c.disc(middle, 0.3 * r, pen.ink);
}
