#include "sim/port/tide.h"

#include "base/hash.h"
#include "base/text.h"
#include <fmt/format.h>
#include <glm/geometric.hpp>

using namespace SimMath;

namespace {

// clang-format off
const std::vector<TideArea>& areas()
{
    static const std::vector<TideArea> AREAS = {
        // port      kn at springs, background, rotary · the axis: m east and north, strength, half-width in m
        {"singapore", 2.3, 0.1, 0.1, "east-going", "west-going", "in the lanes", {
            {{-27823.7, -2211.5}, 0.85, 4200}, {{-11129.5, -1658.6}, 0.95, 4200}, {{0, -884.6}, 1.0, 4400},
            {{11129.5, 1326.9}, 1.0, 4400}, {{22259.0, 3870.1}, 0.9, 4800}, {{33388.4, 6081.6}, 0.8, 5200}}},
        {"cape", 2.0, 0.12, 0.18, "flood (in-going)", "ebb (out-going)", "in the channel", {
            {{32000, 1500}, 0.4, 7000}, {{19564, 1105.7}, 0.55, 5000}, {{4446.4, 663.4}, 0.8, 3200},
            {{-8892.7, -552.9}, 1.0, 2200}, {{-16896.2, -1326.9}, 0.85, 1600}, {{-20898, -1250.2}, 0.3, 900}}},
        {"batangas", 0.8, 0.35, 0.2, "flood (in-going)", "ebb (out-going)", "in the bay", {
            {{-14000, -14000}, 1.0, 6000}, {{-9500, -11200}, 1.0, 5000}, {{-2700, -6600}, 0.85, 5000},
            {{-1000, 1000}, 0.55, 5000}, {{2500, 4000}, 0.3, 3000}}},
        {"subic", 0.7, 0.35, 0.2, "flood (in-going)", "ebb (out-going)", "in the entrance channel", {
            {{-3000, -14000}, 0.8, 5000}, {{-1700, -7600}, 1.0, 2500}, {{-2000, -3600}, 0.9, 2500},
            {{-1800, -500}, 0.6, 2500}, {{1100, 3600}, 0.3, 1500}}},
        {"cebu", 1.6, 0.15, 0.15, "north-going", "south-going", "in the channel", {
            {{-2700, -10500}, 0.45, 3000}, {{-3600, -4000}, 0.55, 1500}, {{-2800, -1200}, 0.7, 1000},
            {{-1200, 900}, 1.0, 600}, {{300, 2300}, 1.0, 600}, {{2600, 4000}, 0.75, 900},
            {{5500, 6800}, 0.5, 1800}, {{8000, 10500}, 0.35, 3000}}},
        {"manila", 0.6, 0.45, 0.25, "flood (in-going)", "ebb (out-going)", "in the bay", {
            {{-30000, -24000}, 1.0, 12000}, {{-14000, -11000}, 0.9, 12000}, {{0, -1000}, 0.75, 11000},
            {{11000, 6000}, 0.6, 9000}}},
    };
    return AREAS;
}
// clang-format on

double wrapped(double h)
{
    h = std::fmod(h, TidalStream::PERIOD_H);
    return h < 0 ? h + TidalStream::PERIOD_H : h;
}

// "35 min", "2 h", "1 h 05 min"
std::string duration(double hours)
{
    int m = std::max(int(std::lround(hours * 12)) * 5, 5);
    if (m < 60) return fmt::format("{} min", m);
    if (m % 60 == 0) return fmt::format("{} h", m / 60);
    return fmt::format("{} h {:02} min", m / 60, m % 60);
}

}

std::optional<TidalStream> TidalStream::for_port(std::string_view port)
{
    for (auto& a : areas())
        if (a.port == port) return TidalStream(a);
    return {};
}

std::vector<dvec2> TidalStream::axis_of(std::string_view port)
{
    std::vector<dvec2> line;
    if (auto tide = for_port(port))
        for (auto& point : tide->area->axis) line.push_back(point.m);
    return line;
}

void TidalStream::shelter(dvec2 pier, double length)
{
    basins.push_back({pier, length / 2 + 250, length / 2 + 2600});
}

TidePhase TidalStream::phase_for(std::string_view exercise, double start_h)
{
    uint32_t k = fnv1a(exercise);
    double slack = k % 1000 / 1000.0 * PERIOD_H;
    return {wrapped(start_h - slack), 0.6 + 0.4 * (k / 1000 % 100) / 100};
}

void TidalStream::set_phase(TidePhase p)
{
    phase = {wrapped(p.h0), p.sf};
}

double TidalStream::hour(double t) const
{
    return wrapped(phase.h0 + t / 3600);
}

double TidalStream::axis_rate(double t) const
{
    return area->rate * phase.sf * std::sin(2 * PI * hour(t) / PERIOD_H);
}

double TidalStream::slack_in(double t) const
{
    return PERIOD_H / 2 - std::fmod(hour(t), PERIOD_H / 2);
}

TidalStream::Shape TidalStream::shape(dvec2 p) const
{
    Shape s{dvec2(0)};
    double nearest = 1e300;
    for (size_t i = 0; i + 1 < area->axis.size(); ++i) {
        auto &a = area->axis[i], &b = area->axis[i + 1];
        dvec2 way = b.m - a.m;
        double f = std::clamp(dot(p - a.m, way) / dot(way, way), 0.0, 1.0);
        double d = distance(p, a.m + way * f), w = std::lerp(a.half_width, b.half_width, f);
        double strength = std::lerp(a.strength, b.strength, f), g = std::exp(-(d / w) * (d / w));
        s.along
            += normalize(way) * (g + 1e-6 / (1 + d));  // far off, the nearest part still gives a direction
        s.near = std::max(s.near, g);
        s.strength_near = std::max(s.strength_near, g * strength);
        if (d < nearest) nearest = d, s.strength = strength;
    }
    s.along = normalize(s.along);
    return s;
}

double TidalStream::shelter_at(dvec2 p, double depth) const
{
    double k = 1;
    for (auto& basin : basins)
        if (double d = distance(p, basin.c); d < basin.outer)
            k = std::min(k, 0.04 + 0.96 * smoothstep(basin.inner, basin.outer, d));
    return k * std::sqrt(std::clamp((depth - 1) / 14, 0.0, 1.0));
}

dvec2 TidalStream::at(dvec2 nm, double t, double depth) const
{
    dvec2 p = nm * NM;
    auto s = shape(p);
    double angle = 2 * PI * hour(t) / PERIOD_H, full = area->rate * phase.sf;
    double along = full * (s.strength_near + area->bg * s.strength * (1 - s.near)) * std::sin(angle);
    double across = full * s.strength * area->rot * (1 - s.near) * std::cos(angle);
    dvec2 right{s.along.y, -s.along.x};
    return (s.along * along + right * across) * shelter_at(p, depth);
}

double TidalStream::axis_dir(dvec2 m) const
{
    return course_of(shape(m).along);
}

std::string TidalStream::brief_text(double t) const
{
    double peak = area->rate * phase.sf, r = axis_rate(t);
    if (peak < 0.35) return {};
    auto strongest = std::max_element(
        area->axis.begin(), area->axis.end(), [](auto& a, auto& b) { return a.strength < b.strength; });
    double half = PERIOD_H / 2, since_slack = std::fmod(hour(t), half);
    bool positive = hour(t) < half, early = since_slack < half / 2;
    auto name = positive ? area->pos : area->neg, next = positive ? area->neg : area->pos;
    double sets = axis_dir(strongest->m) + (positive ? 0 : 180);
    auto slack = duration(slack_in(t));

    if (std::abs(r) < 0.25 && early)
        return fmt::format(
            "Tidal stream: just after slack {}; the {} is beginning to set {}° (up to {} kn on this tide).",
            area->where, name, three_figures(sets), fixed(peak, 1));
    if (std::abs(r) < 0.25)
        return fmt::format(
            "Tidal stream: the {} {} is almost done (slack in about {}); then the {} sets {}° (up to {} kn "
            "on this tide).",
            name, area->where, slack, next, three_figures(sets + 180), fixed(peak, 1));
    return fmt::format(
        "Tidal stream: {} setting {}° at {} kn {}, {}; slack in about {}. Weaker near the shore, little in "
        "the basins — allow for the set.",
        name, three_figures(sets), fixed(std::abs(r), 1), area->where, early ? "building" : "easing", slack);
}

std::string TidalStream::brief_for(std::string_view port, TidePhase phase)
{
    auto stream = for_port(port);
    if (!stream) return {};
    stream->set_phase(phase);
    return stream->brief_text();
}

TidalStream::TidalStream(const TideArea& a)
    : area(&a)
{
}
