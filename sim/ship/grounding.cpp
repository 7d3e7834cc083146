#include "sim/ship/sim_env.h"
#include <algorithm>

using glm::dot;
using namespace SimMath;

// Where a hull meets the bottom, the shore or a pier. In soft contact the bottom carries part of her weight
// and brakes her; a pose that would put her ashore, through a pier or deep into the bottom is refused.

constexpr double RHO_G = 1025 * 9.81;  // N/m³
constexpr double PEN_HARD = 3.5;       // m into the bottom, and no further
constexpr double RHO_SOIL = 1900;      // kg/m³
constexpr double PLOUGH_W = 8;         // m of furrow for each metre a point goes in
constexpr double PIER_CLEAR = 0.5;     // m off: she has left it
constexpr double ASHORE = -99;         // clearances up to here are land

namespace {

dvec2 place_of(dvec2 point, dvec2 nm, double heading)
{
    const double s = std::sin(heading * DEG), c = std::cos(heading * DEG);
    return nm + dvec2{point.x * s + point.y * c, point.x * c - point.y * s} / NM;
}

// The first point that has newly come over land, or deeper into the bottom than she can go; -1: none.
int worse(const Clearances& before, const Clearances& after)
{
    for (int i = 0; i < after.n; ++i) {
        const double was = before.m[i], is = after.m[i];
        if (is <= ASHORE ? was > ASHORE : is < -PEN_HARD && is < was - 1e-6) return i;
    }
    return -1;
}

}

double Clearances::least() const
{
    return *std::min_element(m.begin(), m.begin() + n);
}

bool Vessel::clear_water(const SimEnv& env) const
{
    const dvec2 half = vec_from_course(hdg, 0.5 * length_m / NM);
    const double enough = hull().d + 12;
    for (dvec2 p : {pos() + half, pos(), pos() - half})
        if (env.waters->depth(p) < enough) return false;
    return !env.waters->pier_near(pos(), 0.6 * length_m + 150);
}

Clearances Vessel::clearances(const SimEnv& env, dvec2 nm, double heading) const
{
    const HullRecord& h = hull();
    Clearances c;
    for (dvec2 point : model->points) {
        const double depth = env.waters->depth(place_of(point, nm, heading));
        double water = Clearances::LAND;
        if (depth > Waters::LAND) {
            water = depth - (h.d - h.trim * point.x / h.L);
            if (depth > h.d) water -= model->squat(std::abs(stw), depth);
        }
        c.m[c.n++] = water;
    }
    return c;
}

void Vessel::stop_over_ground()
{
    const dvec2 ahead = vec_from_course(hdg, 1);
    stw = -dot(cur, ahead);
    sway = -dot(cur, right_of(ahead));
    update_velocity(cur);
}

void Vessel::bottom_reaction(const Clearances& c, double h0, double dt)
{
    const HullRecord& h = hull();
    const double stiffness = RHO_G * h.L * h.B * (1 + 2 * h.Cb) / 3 / 10;  // N/m, each point
    const auto depth_in = [&](int i) { return c.m[i] < 0 && c.m[i] > ASHORE ? -c.m[i] : 0; };

    double sum = 0, spread = 0;  // of penetrations
    dvec2 centre{};
    for (int i = 0; i < c.n; ++i) {
        sum += depth_in(i);
        centre += depth_in(i) * model->points[i];
    }
    if (sum == 0) return;
    centre /= sum;
    for (int i = 0; i < c.n; ++i) {
        const dvec2 off = model->points[i] - centre;
        spread += depth_in(i) * dot(off, off);
    }
    const double patch = std::sqrt(spread / sum) + 0.1 * h.B;
    const double furrow = sum * PLOUGH_W;
    ground_r = std::min(stiffness * sum, 0.6 * model->m * 9.81);

    const dvec2 ahead = vec_from_course(h0, 1);
    const double cu = dot(cur, ahead) * KN, cv = dot(cur, right_of(ahead)) * KN;
    double u = stw * KN + cu, v = sway * KN + cv, r = rot * DEG;
    const double Mu = model->m + model->mx, Mv = model->m + model->my;
    const double inertia = model->Iz + h.xG * h.xG * model->m + model->Jz;

    // Friction holds her heading while the patch stands still, and lets go as it slides.
    const auto sliding = [&] { return dvec2{u - r * centre.y, v + r * centre.x}; };
    const double grip = std::clamp(1 - glm::length(sliding()) / 0.3, 0.0, 1.0);
    r = toward(r, 0, bottom_mu * ground_r * patch * dt / inertia * grip);

    const dvec2 vc = sliding();
    const double speed = glm::length(vc);
    if (speed > 1e-6) {
        const dvec2 e = vc / speed;
        const double arm = centre.x * e.y - centre.y * e.x;
        const double to_stop = speed / (e.x * e.x / Mu + e.y * e.y / Mv + arm * arm / inertia);
        const double drag = bottom_mu * ground_r + 0.5 * RHO_SOIL * furrow * speed * speed;
        const double impulse = std::min(to_stop, drag * dt);
        u -= impulse * e.x / Mu;
        v -= impulse * e.y / Mv;
        r -= impulse * arm / inertia;
    }
    stw = (u - cu) / KN, sway = (v - cv) / KN, rot = r / DEG;
    hdg = norm360(h0 + rot * dt);
}

void Vessel::resolve_contact(const SimEnv& env, const Clearances& before, dvec2 p0, double h0, double dt)
{
    const dvec2 p1 = pos();
    const double h1 = hdg;
    const Clearances after = clearances(env, p1, h1);
    const int touching = worse(before, after);
    const auto report = [&](const ContactRecord& c) {
        contact = c;
        if (!grounded) grounded = {c.t, c.reason};
    };

    if (touching < 0) {
        const bool in_bottom = after.least() < 0;
        if (in_bottom && !aground_now) report({.t = env.time, .lat_kn = sog(), .side_kn = sog()});
        aground_now = in_bottom;
        const auto by_pier = [&](dvec2 p) { return env.waters->pier_near(place_of(p, p1, h1), PIER_CLEAR); };
        at_pier = at_pier && std::any_of(model->points.begin(), model->points.end(), by_pier);
        return;
    }

    const dvec2 q = model->points[touching];
    const dvec2 at = place_of(q, p1, h1);
    const dvec2 ahead = vec_from_course(h1, 1);
    ContactRecord c{.t = env.time, .lat_kn = sog(), .point_kn = point_velocity_kn(q), .point_m = at * NM};
    c.side_kn = std::abs(dot(c.point_kn, right_of(ahead)));
    c.reason = env.waters->pier_at(at) ? ContactReason::pier
        : after.m[touching] > ASHORE   ? ContactReason::bottom
                                       : ContactReason::shore;

    const auto fits = [&](dvec2 p, double h) { return worse(before, clearances(env, p, h)) < 0; };
    const auto lie = [&](dvec2 p, double h) { pos_x = p.x, pos_y = p.y, hdg = norm360(h); };

    // She swings about the touching point …
    const dvec2 moved = (p1 - p0) * NM, start = vec_from_course(h0, 1);
    const double side = dot(moved, right_of(start));
    const double swing = std::abs(q.x) > 0.15 * length_m ? std::clamp(side / -q.x / DEG, -0.5, 0.5) : 0;
    const dvec2 pivot = place_of(q, p0, h0);
    const dvec2 swung = pivot - (place_of(q, {}, h0 + swing));
    if (std::abs(swing * DEG) > 1e-6 && fits(swung, h0 + swing)) {
        lie(swung, h0 + swing);
        rot = swing / dt;
        stop_over_ground();
    } else if (fits(p0, h1)) {  // … or turns where she is …
        lie(p0, h1);
        stop_over_ground();
    } else if (fits(p1, h0)) {  // … or slides along
        lie(p1, h0);
        rot = 0;
    } else {
        lie(p0, h0);
        rot = 0;
        stop_over_ground();
    }

    bool& there = c.pier() ? at_pier : aground_now;
    if (!there) report(c);
    there = true;
}
