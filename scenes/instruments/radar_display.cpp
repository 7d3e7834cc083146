#include "scenes/instruments/radar_display.h"
#include <cmath>
#include <glm/geometric.hpp>

using namespace SimMath;

constexpr double TURN = 2 * PI;

static double bearing(dvec2 rel)
{
    return course_of(rel) * DEG;
}

dvec2 RadarDisplay::echo_of(const Contact& ship) const
{
    const auto at = painted.find(ship.id);
    return at == painted.end() ? ship.pos : at->second;
}

double RadarDisplay::since_sweep(double b) const
{
    const double back = std::fmod(sweep - b + 2 * TURN, TURN);
    return back / TURN * Arpa::SCAN_S;
}

void RadarDisplay::step(double dt, const Arpa& arpa, const Contacts& ships)
{
    center(arpa);
    if (dt <= 0) return;
    dt = std::min(dt, 2.);
    const double before = sweep;
    sweep += dt * TURN / Arpa::SCAN_S;
    const bool wraps = sweep >= TURN;
    if (wraps) sweep -= TURN, ++scan;
    for (const Contact& s : ships) {
        const double b = bearing(s.pos - arpa.own_pos);
        const bool crossed = wraps ? b >= before || b < sweep : b >= before && b < sweep;
        if (auto [at, is_new] = painted.try_emplace(s.id, s.pos); crossed) at->second = s.pos;
    }
    trail_t += dt;
    if (trail_t < TRAIL_S) return;
    trail_t = 0;
    Snapshot now{arpa.own_pos, {}};
    for (const Contact& s : ships) now.ships.push_back(s.pos);
    trails.push_back(std::move(now));
    if (trails.size() > TRAILS) trails.pop_front();
}

// She starts half a range behind the middle and runs across the picture.
void RadarDisplay::center(const Arpa& arpa)
{
    if (!arpa.true_motion) return tm_center.reset();
    const bool stays
        = tm_center && tm_reset_n == arpa.tm_reset_n && distance(*tm_center, arpa.own_pos) <= 0.66 * range();
    if (stays) return;
    const dvec2 ahead
        = length(arpa.own_vel) > 0.5 ? normalize(arpa.own_vel) : vec_from_course(arpa.own_hdg, 1);
    tm_center = arpa.own_pos + ahead * (0.5 * range());
    tm_reset_n = arpa.tm_reset_n;
}

void RadarDisplay::reset()
{
    painted.clear(), trails.clear();
    trail_t = 0;
    tm_center.reset();
}

RadarPlot::RadarPlot(dvec2 size, double unit, const RadarDisplay& d, const Arpa& arpa, dvec2 own, double hdg)
{
    const double side = std::min(size.x, size.y);
    least = std::ceil(8 * unit);
    fs = std::max(std::floor(std::clamp(side / 40, 9., 15.)), least);
    sfs = std::max(std::floor(std::clamp(side / 44, 8., 14.)), least);
    column = std::clamp(0.2 * size.x, 9 * fs, 10 * fs);
    R = std::min(size.y / 2 - (sfs + 14), (size.x - column - 12) / 2 - (1.6 * sfs + 14));
    R = std::max(R, side / 4);
    c = {6 + R + 1.6 * sfs + 12, size.y / 2};
    k = R / d.range();
    up = Arpa::screen_up(arpa.presentation, hdg, arpa.cu_ref);
    centre = d.tm_center.value_or(own);
    const double u = up * DEG;
    east = dvec2(std::cos(u), -std::sin(u)) * k, north = dvec2(-std::sin(u), -std::cos(u)) * k;
}

dvec2 RadarPlot::unproject(dvec2 q) const
{
    const dvec2 d = (q - c) / (k * k);
    return centre + dvec2(dot(d, east), dot(d, north));
}

bool RadarPlot::inside(dvec2 q, double margin) const
{
    return distance(q, c) <= R - margin;
}

dvec2 RadarPlot::towards(double b) const
{
    const double a = (b - up) * DEG;
    return {std::sin(a), -std::cos(a)};
}

dvec2 RadarPlot::to_rim(dvec2 a, dvec2 b) const
{
    return clip_to_circle(a, b, c, R);
}

dvec2 clip_to_circle(dvec2 a, dvec2 b, dvec2 c, double R)
{
    if (distance(b, c) <= R) return b;
    const dvec2 way = b - a, from = a - c;
    const double A = dot(way, way), B = dot(from, way), D = B * B - A * (dot(from, from) - R * R);
    if (A < 1e-12 || D < 0) return a;
    return a + way * std::clamp((-B + std::sqrt(D)) / A, 0., 1.);
}

std::string pick(const RadarPlot& plot, dvec2 at, double finger, const RadarDisplay& d, const Arpa& arpa,
    std::span<const Contact> ships)
{
    double best = std::max({16., 0.08 * plot.R, finger});
    std::string id;
    auto nearer = [&](dvec2 q, const std::string& whose) {
        if (const double far = distance(q, at); far < best && plot.inside(q)) best = far, id = whose;
    };
    for (const Contact& s : ships)
        if (arpa.echo_level(s.length_m, distance(s.pos, arpa.own_pos)) > 0)
            nearer(plot.s(d.echo_of(s)), s.id);
    for (const ArpaTrack& t : arpa.tracks) nearer(plot.s(t.pos), t.id);
    return id;
}
