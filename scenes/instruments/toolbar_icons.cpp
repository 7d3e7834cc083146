#include "base/sim_math.h"
#include "scenes/instruments/ui_toolbar.h"

using SimMath::DEG;

namespace {

// Draws in fractions of the icon's size about its centre.
struct Pen {
    const Dial& d;
    dvec2 c;
    double u;
    Color col;
    double w = std::max(1.2, 0.15 * u);

    dvec2 at(double x, double y) const { return c + dvec2(x, y) * u; }
    void path(std::initializer_list<dvec2> points, bool closed = false) const
    {
        std::vector<dvec2> p;
        for (dvec2 v : points) p.push_back(c + v * u);
        d.canvas.polyline(p, d.K(col), w, closed);
    }
    void fill(std::initializer_list<dvec2> points) const
    {
        std::vector<dvec2> p;
        for (dvec2 v : points) p.push_back(c + v * u);
        d.poly(p, col);
    }
    void ring(double x, double y, double r) const { d.circ(at(x, y), r * u, col, w); }
    void dot(double x, double y, double r) const { d.disc(at(x, y), r * u, col); }
    void arc(double x, double y, double r, double from, double to) const
    {
        d.arc(at(x, y), r * u, from, to, col, w);
    }
    void ray(double a, double r0, double r1, double y = 0) const
    {
        d.tick(at(0, y), a, r0 * u, r1 * u, col, w);
    }
};

void bridge(const Pen& p)
{
    p.path({{-1, -0.62}, {1, -0.62}, {0.84, 0.42}, {-0.84, 0.42}}, true);
    p.path({{-0.33, -0.62}, {-0.28, 0.42}}), p.path({{0.33, -0.62}, {0.28, 0.42}});
    p.path({{-1, 0.74}, {1, 0.74}});
}

void wing(const Pen& p)
{
    p.path({{-0.95, -0.55}, {-0.05, -0.55}, {-0.05, 0.65}, {-0.95, 0.65}}, true);
    p.path({{-0.95, -0.1}, {-0.05, -0.1}});
    p.path({{-0.05, 0.12}, {0.95, 0.12}, {0.95, 0.65}});
    p.dot(0.95, -0.28, 0.16);
}

void orbit(const Pen& p)
{
    std::vector<dvec2> way;
    for (int a = -40; a <= 235; a += 12) way.push_back(p.at(std::cos(a * DEG), 0.52 * std::sin(a * DEG)));
    p.d.canvas.polyline(way, p.d.K(p.col), p.w);
    p.fill({{0.42, -0.72}, {0.98, -0.42}, {0.52, -0.12}});
    p.fill({{-0.46, -0.02}, {0.5, -0.02}, {0.34, 0.22}, {-0.34, 0.22}});
    p.fill({{-0.34, -0.3}, {-0.1, -0.3}, {-0.1, 0}, {-0.34, 0}});
}

void bino(const Pen& p)
{
    for (double x : {-0.5, 0.5}) {
        p.ring(x, 0.4, 0.4);
        p.path({{x - 0.36, 0.2}, {x * 0.62 - 0.14, -0.7}, {x * 0.62 + 0.14, -0.7}, {x + 0.36, 0.2}});
    }
    p.path({{-0.14, -0.12}, {0.14, -0.12}});
}

void corners(const Pen& p)
{
    for (double x : {-1., 1.})
        for (double y : {-1., 1.}) p.path({{x * 0.95, y * 0.3}, {x * 0.95, y * 0.72}, {x * 0.45, y * 0.72}});
    p.path({{-0.42, 0}, {0.42, 0}});
}

// The moon: a circle without the part inside another one.
void moon(const Pen& p)
{
    constexpr double R = 0.85, r = 0.72, ox = 0.42, oy = -0.3;
    const double dist = std::hypot(ox, oy), along = (R * R - r * r + dist * dist) / (2 * dist);
    const double towards = std::atan2(oy, ox), half = std::acos(along / R);
    const double inner = std::acos((dist - along) / r);
    std::vector<dvec2> edge;
    constexpr int N = 22;
    for (int i = 0; i <= N; ++i) {
        const double a = towards + half + (2 * SimMath::PI - 2 * half) * i / N;
        edge.push_back(p.at(R * std::cos(a), R * std::sin(a)));
    }
    for (int i = 1; i < N; ++i) {
        const double a = towards + SimMath::PI + inner - 2 * inner * i / N;
        edge.push_back(p.at(ox + r * std::cos(a), oy + r * std::sin(a)));
    }
    p.d.canvas.polygon(edge, p.d.K(p.col));
}

void hour(const Pen& p, TimeOfDay tod)
{
    if (tod == TimeOfDay::night) return moon(p);
    if (tod == TimeOfDay::dusk) {
        p.path({{-1, 0.42}, {1, 0.42}});
        p.arc(0, 0.42, 0.46, -90, 90);
        for (int a = -72; a <= 72; a += 36) p.ray(a, 0.68, 0.98, 0.42);
        return;
    }
    p.ring(0, 0, 0.42);
    for (int a = 0; a < 360; a += 45) p.ray(a, 0.66, 0.98);
}

void route_card(const Pen& p)
{
    p.path({{-0.85, -0.75}, {0.85, -0.75}, {0.85, 0.75}, {-0.85, 0.75}}, true);
    p.path({{-0.5, 0.4}, {-0.08, -0.22}, {0.5, -0.36}});
    for (dvec2 v : {dvec2(-0.5, 0.4), dvec2(-0.08, -0.22), dvec2(0.5, -0.36)}) p.dot(v.x, v.y, 0.17);
}

void scope(const Pen& p)
{
    p.ring(0, 0, 0.92), p.ring(0, 0, 0.46);
    p.ray(40, 0, 0.92);
    const dvec2 echo = Dial::dirv(300) * 0.68;
    p.dot(echo.x, echo.y, 0.13);
}

void chart(const Pen& p)
{
    p.path({{-0.9, -0.78}, {0.9, -0.78}, {0.9, 0.78}, {-0.9, 0.78}}, true);
    p.ring(-0.42, 0.34, 0.2), p.ring(0.42, -0.3, 0.2);
    p.path({{-0.26, 0.21}, {0.26, -0.17}});
}

}

void draw_tool_icon(const Dial& d, ToolKey k, const ToolbarState& state, dvec2 centre, double r, Color c)
{
    const Pen p{d, centre, r, c};
    switch (k) {
    case ToolKey::bridge:
        return bridge(p);
    case ToolKey::wing:
        return wing(p);
    case ToolKey::orbit:
        return orbit(p);
    case ToolKey::bino:
        return bino(p);
    case ToolKey::clear:
        return corners(p);
    case ToolKey::tod:
        return hour(p, state.tod);
    case ToolKey::scenario:
        return route_card(p);
    case ToolKey::radar:
        return scope(p);
    case ToolKey::ecdis:
        return chart(p);
    case ToolKey::speed:
        for (double x : {-0.75, 0.05}) p.fill({{x, -0.6}, {x + 0.75, 0}, {x, 0.6}});
        return;
    case ToolKey::pause:
        if (state.paused) return p.fill({{-0.5, -0.7}, {0.75, 0}, {-0.5, 0.7}});
        for (double x : {-0.56, 0.18}) p.fill({{x, -0.66}, {x + 0.38, -0.66}, {x + 0.38, 0.66}, {x, 0.66}});
        return;
    case ToolKey::menu:
        for (double y : {-0.56, 0., 0.56}) p.path({{-0.8, y}, {0.8, y}});
        return;
    }
}
