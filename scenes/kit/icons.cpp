#include "scenes/kit/icons.h"
#include "base/sim_math.h"
#include "scenes/kit/palette.h"
#include <cmath>

namespace ShellUI {
namespace {

    using SimMath::PI;

    // A canvas on which one unit is the icon's half size and (0, 0) its middle.
    struct Pen {
        Canvas& c;
        dvec2 o;
        double r;
        Color ink;
        double w = std::max(1.5, 0.11 * r);  // of lines, units of the canvas

        dvec2 at(double x, double y) const { return o + dvec2(x, y) * r; }
        void line(double x0, double y0, double x1, double y1, double opacity = 1, double wide = 1) const
        {
            c.line(at(x0, y0), at(x1, y1), ink.faded(opacity), w * wide);
        }
        void ring(double x, double y, double radius, double wide = 1, double opacity = 1) const
        {
            c.circle(at(x, y), radius * r, ink.faded(opacity), w * wide);
        }
        void dot(double x, double y, double radius) const { c.disc(at(x, y), radius * r, ink); }
        void fill(std::initializer_list<dvec2> points) const
        {
            dvec2 p[8];
            size_t n = 0;
            for (dvec2 q : points) p[n++] = at(q.x, q.y);
            c.polygon({p, n}, ink);
        }
        void ship(double x, double y, double angle, double l, double opacity = 1) const
        {
            const dvec2 m{x, y}, f{std::cos(angle), std::sin(angle)}, sd{-f.y, f.x};
            Pen p = *this;
            p.ink = ink.faded(opacity);
            p.fill({m + f * l, m + f * (0.35 * l) + sd * (0.36 * l), m - f * l + sd * (0.36 * l),
                m - f * l - sd * (0.36 * l), m + f * (0.35 * l) - sd * (0.36 * l)});
        }
    };

    void scenario(const Pen& p)
    {
        p.line(-0.8, 0.7, 0.15, -0.25);
        p.line(0.85, 0.55, 0.15, -0.25, 0.55);
        p.ship(-0.45, 0.33, -PI / 4, 0.34);
        p.ship(0.55, 0.2, -127 * PI / 180, 0.3, 0.7);
        p.ring(0.15, -0.25, 0.2, 0.8);
    }

    void sail(const Pen& p)
    {
        p.fill({{-0.62, -0.05}, {0.62, -0.05}, {0.4, 0.4}, {-0.4, 0.4}});
        p.fill({{-0.28, -0.5}, {0.28, -0.5}, {0.28, -0.1}, {-0.28, -0.1}});
        p.line(0, -0.5, 0, -0.9);
        for (int k = 0; k < 2; ++k) {
            dvec2 wave[13];
            for (int i = 0; i < 13; ++i)
                wave[i] = p.at(-0.9 + 0.15 * i, 0.62 + 0.24 * k + 0.07 * std::sin(1.05 * i + k));
            p.c.polyline(wave, p.ink.faded(0.75 - 0.25 * k), p.w * 0.8);
        }
    }

    void trials(const Pen& p)
    {
        p.line(-0.48, 0.95, -0.48, 0.05);
        p.c.arc(p.at(0.12, 0.05), 0.6 * p.r, PI, 2.6 * PI, p.ink, p.w);
        p.ship(0.12 + 0.6 * std::cos(2.6 * PI), 0.05 + 0.6 * std::sin(2.6 * PI), 3.1 * PI,
            0.3);  // along the arc
    }

    void mission(const Pen& p)
    {
        const double x = 0.05, y = 0.62, side = 0.4 * p.w / p.r;
        for (int k = 0; k < 3; ++k) {
            dvec2 ring[32];
            const double a = 0.85 - 0.28 * k;
            for (int i = 0; i < 32; ++i)
                ring[i] = p.at(x + a * std::cos(i * PI / 16), y + 0.36 * a * std::sin(i * PI / 16));
            p.c.polyline(ring, p.ink.faded(0.45 + 0.25 * k), p.w * 0.8, true);
        }
        p.line(x, y, x, y - 1.45, 1, 1.2);
        p.fill({{x + side, y - 1.45}, {x + 0.78, y - 1.18}, {x + side, y - 0.9}});
        p.dot(x, y, 0.1);
    }

    void radar(const Pen& p)
    {
        p.ring(0, 0, 0.9);
        p.ring(0, 0, 0.5, 0.7, 0.55);
        p.line(0, 0, 0, -0.9);
        dvec2 sweep[10] = {p.o};
        for (int i = 0; i < 9; ++i)
            sweep[i + 1] = p.at(0.86 * std::cos(-PI / 2 - i / 8.), 0.86 * std::sin(-PI / 2 - i / 8.));
        p.c.polygon(sweep, TEAL.at(0.35 * p.ink.a));
        p.c.disc(p.at(0.45, -0.3), 0.09 * p.r, TEAL.at(p.ink.a));
        p.c.disc(p.at(-0.3, 0.42), 0.09 * p.r, TEAL.at(p.ink.a));
    }

    void settings(const Pen& p)
    {
        const double knobs[] = {-0.35, 0.4, -0.05};
        for (int i = 0; i < 3; ++i) {
            const double y = 0.55 * (i - 1);
            p.line(-0.85, y, 0.85, y, 0.6);
            p.dot(knobs[i], y, 0.17);
        }
    }

    void about(const Pen& p)
    {
        p.ring(0, 0, 0.88);
        p.dot(0, -0.42, 0.11);
        p.line(0, -0.15, 0, 0.5, 1, 1.5);
    }

    void wheel(const Pen& p)
    {
        p.ring(0, 0, 0.62);
        for (int i = 0; i < 8; ++i) {
            const double x = std::cos(i * PI / 4), y = std::sin(i * PI / 4);
            p.line(0.15 * x, 0.15 * y, 0.92 * x, 0.92 * y);
        }
        p.dot(0, 0, 0.17);
    }

    void speaker(const Pen& p)
    {
        p.fill({{-0.8, -0.25}, {-0.4, -0.25}, {0, -0.65}, {0, 0.65}, {-0.4, 0.25}, {-0.8, 0.25}});
    }

    void sound_on(const Pen& p)
    {
        speaker(p);
        p.c.arc(p.at(0.05, 0), 0.42 * p.r, -0.9, 0.9, p.ink, p.w);
        p.c.arc(p.at(0.05, 0), 0.78 * p.r, -0.9, 0.9, p.ink.faded(0.7), p.w);
    }

    void sound_off(const Pen& p)
    {
        speaker(p);
        p.line(0.3, -0.35, 0.9, 0.35);
        p.line(0.9, -0.35, 0.3, 0.35);
    }

    constexpr std::pair<std::string_view, void (*)(const Pen&)> icons[] = {
        {"scenario", scenario},
        {"sail", sail},
        {"trials", trials},
        {"mission", mission},
        {"radar", radar},
        {"settings", settings},
        {"about", about},
        {"wheel", wheel},
        {"sound_on", sound_on},
        {"sound_off", sound_off},
    };

}

void draw_icon(Canvas& c, std::string_view id, dvec2 centre, double r, Color color)
{
    for (auto& [name, draw] : icons)
        if (name == id) draw({c, centre, r, color});
}

std::array<dvec2, 5> ship_shape(dvec2 c, double heading, double l)
{
    const double a = heading * PI / 180;
    const dvec2 f{std::sin(a), -std::cos(a)}, sd{-f.y, f.x};
    return {c + f * l, c + f * (0.3 * l) + sd * (0.38 * l), c - f * l + sd * (0.38 * l),
        c - f * l - sd * (0.38 * l), c + f * (0.3 * l) - sd * (0.38 * l)};
}

}
