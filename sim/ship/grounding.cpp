#include "sim/ship/sim_env.h"
#include <algorithm>
#include <span>

using glm::dot;
using namespace SimMath;

// Where a hull meets the bottom, the shore or a pier. In soft contact the bottom carries part of her weight
// and brakes her; a pose that would put her ashore, through a pier or deep into the bottom is refused.

constexpr double RHO_G = 1025 * 9.81;  // N/m³
constexpr double PEN_HARD = 3.5;       // m into the bottom, and no further
constexpr double RHO_SOIL = 1900;      // kg/m³
constexpr double PLOUGH_W = 8;         // m of furrow for each metre a point goes in
constexpr double SLIDES = 0.15;        // m/s down a slope by herself
constexpr double PIER_CLEAR = 0.5;     // m off: she has left it
constexpr double AFLOAT = 60;          // s since she last touched: she has come off
constexpr double ASHORE = -99;         // clearances up to here are land
constexpr double FENDER_MU = 0.3;      // of a hull that slides along fenders
constexpr double FENDER_EASE = 2e-4;   // m/s off the face: no rounding error presses her into it

namespace {

dvec2 place_of(dvec2 point, dvec2 nm, double heading)
{
    const double s = std::sin(heading * DEG), c = std::cos(heading * DEG);
    return nm + dvec2{point.x * s + point.y * c, point.x * c - point.y * s} / NM;
}

// The same the other way round: forward and to starboard of midships
dvec2 on_board(dvec2 m, dvec2 nm, double heading)
{
    const dvec2 ahead = vec_from_course(heading, 1), to = m - nm * NM;
    return {dot(to, ahead), dot(to, right_of(ahead))};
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

// The way the bottom falls, m in a metre. Soil stands no steeper than 1 in 1; a quay's wall is no slope.
dvec2 slope(const Waters& waters, dvec2 nm)
{
    constexpr double STEP = 5;  // m
    const double here = waters.depth(nm);
    const auto depth = [&](double x, double y) {
        const double there = waters.depth(nm + dvec2{x, y} / NM);
        return there > Waters::LAND ? there : here;
    };
    const dvec2 falls
        = dvec2{depth(STEP, 0) - depth(-STEP, 0), depth(0, STEP) - depth(0, -STEP)} / (2 * STEP);
    return falls / std::max(1.0, glm::length(falls));
}

}

double Clearances::least() const
{
    return *std::min_element(m.begin(), m.begin() + n);
}

bool Vessel::clear_water(const SimEnv& env) const
{
    const dvec2 half = vec_from_course(hdg, 0.5 * length_m / NM),
                side = vec_from_course(hdg + 90, 0.5 * beam_m / NM);
    const double enough = hull().d + 12;
    for (dvec2 off : {half + side, half - side, {}, side - half, -half - side})
        if (env.waters->depth(pos() + off) < enough) return false;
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
    for (dvec2 corner : env.waters->pier_corners()) {
        if (c.n == int(c.m.size())) break;
        const dvec2 at = on_board(corner, nm, heading);
        c.m[c.n++] = std::abs(at.y) < model->half_breadth(at.x) ? Clearances::LAND : Waters::OPEN_SEA;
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

void Vessel::bottom_reaction(const SimEnv& env, const Clearances& c, double h0, double dt)
{
    const HullRecord& h = hull();
    const double stiffness = RHO_G * h.L * h.B * (1 + 2 * h.Cb) / 3 / 10;  // N/m, each point
    const auto depth_in = [&](int i) { return c.m[i] < 0 && c.m[i] > ASHORE ? -c.m[i] : 0; };

    double sum = 0, spread = 0;  // of penetrations
    dvec2 centre{};
    const int n = int(model->points.size());
    for (int i = 0; i < n; ++i) {
        sum += depth_in(i);
        centre += depth_in(i) * model->points[i];
    }
    if (sum == 0) return;
    centre /= sum;
    for (int i = 0; i < n; ++i) {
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

    // What bears her up stands square on the slope, and so pushes her back toward deeper water. Soil that she
    // has pressed down doesn't throw her off: she slides.
    for (int i = 0; i < n; ++i) {
        if (depth_in(i) == 0) continue;
        const dvec2 at = model->points[i], falls = slope(*env.waters, place_of(at, pos(), h0)),
                    down{dot(falls, ahead), dot(falls, right_of(ahead))};
        const double steep = glm::length(down);
        if (steep == 0) continue;
        const double speed = dot(dvec2{u - r * at.y, v + r * at.x}, down) / steep,
                     most = std::max(0.0, SLIDES - speed) * Mu / steep;
        const dvec2 back = down * std::min(ground_r * depth_in(i) / sum * dt, most);
        u += back.x / Mu, v += back.y / Mv;
        r += (at.x * back.y - at.y * back.x) / inertia;
    }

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

// Where she presses on a pier, and what the fenders there do to her in this step.
struct Vessel::Touch {
    int point;
    dvec2 at;                    // m forward and to starboard
    std::optional<dvec2> off;    // the unit vector off the pier, likewise; none at its end
    double press = 0, drag = 0;  // kg m/s, off the pier and along it
};

Vessel::Touch Vessel::touch(const SimEnv& env, int point, dvec2 nm, double heading) const
{
    const int corner = point - int(model->points.size());
    if (corner < 0) {
        const dvec2 at = model->points[point], place = place_of(at, nm, heading);
        const auto off = env.waters->pier_face(place);
        return {point, at, off ? std::optional(on_board(place * NM + *off, nm, heading) - at) : std::nullopt};
    }
    const dvec2 at = on_board(env.waters->pier_corners()[corner], nm, heading);
    const double side = at.y > 0 ? 1 : -1,
                 wider = model->half_breadth(at.x + 1) - model->half_breadth(at.x - 1);
    return {point, at, glm::normalize(dvec2{wider / 2, -side})};
}

namespace {

// Speeds over the ground in m/s and rad/s, and how hard she is to move.
struct Drift {
    dvec2 v;
    double r;
    double Mu, Mv, inertia;

    double speed(dvec2 at, dvec2 e) const { return dot(v + r * dvec2{-at.y, at.x}, e); }
    // Changes the speed of that point by an impulse, of which the sum stays within its bounds.
    void change(dvec2 at, dvec2 e, double by, double& sum, double least, double most)
    {
        const double arm = at.x * e.y - at.y * e.x;
        const double mass = 1 / (e.x * e.x / Mu + e.y * e.y / Mv + arm * arm / inertia);
        const double impulse = std::clamp(sum + by * mass, least, most) - sum;
        sum += impulse;
        v += impulse * dvec2{e.x / Mu, e.y / Mv};
        r += impulse * arm / inertia;
    }
};

}

// Fenders take her speed on to a pier's face; along it she slides, with friction that grows with the
// pressure. False where something else stops her.
bool Vessel::slide_along(const SimEnv& env, const Clearances& before, dvec2 p0, double h0, double dt)
{
    const HullRecord& h = hull();
    const dvec2 ahead = vec_from_course(h0, 1), abeam = right_of(ahead);
    const dvec2 stream = dvec2{dot(cur, ahead), dot(cur, abeam)} * KN;
    Drift way{dvec2{stw, sway} * KN + stream, rot * DEG, model->m + model->mx, model->m + model->my,
        model->Iz + h.xG * h.xG * model->m + model->Jz};

    std::array<Touch, 16> touches;
    size_t n = 0;
    dvec2 p1 = pos();
    double h1 = hdg;
    for (double ease = FENDER_EASE; ease < 0.1; ease *= 3) {
        const Clearances after = clearances(env, p1, h1);
        if (worse(before, after) < 0) {
            pos_x = p1.x, pos_y = p1.y, hdg = norm360(h1);
            stw = (way.v.x - stream.x) / KN, sway = (way.v.y - stream.y) / KN, rot = way.r / DEG;
            update_velocity(cur);
            return true;
        }
        for (int i = 0; i < after.n; ++i) {
            if (after.m[i] > ASHORE || before.m[i] <= ASHORE) continue;
            if (std::any_of(&touches[0], &touches[n], [&](const Touch& t) { return t.point == i; })) continue;
            if (n == touches.size()) return false;
            touches[n] = touch(env, i, p1, h1);
            if (!touches[n++].off) return false;
        }
        for (int sweep = 0; sweep < 20; ++sweep)
            for (Touch& t : std::span(touches.data(), n)) {
                const dvec2 off = *t.off, along = right_of(off);
                way.change(t.at, off, ease - way.speed(t.at, off), t.press, 0, 1e300);
                const double hold = FENDER_MU * t.press;
                way.change(t.at, along, -way.speed(t.at, along), t.drag, -hold, hold);
            }
        p1 = p0 + (ahead * way.v.x + abeam * way.v.y) * (dt / NM);
        h1 = h0 + way.r / DEG * dt;
    }
    return false;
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
        if (in_bottom) touched = env.time;
        aground_now = env.time - touched < AFLOAT;
        const auto by_pier = [&](dvec2 p) { return env.waters->pier_near(place_of(p, p1, h1), PIER_CLEAR); };
        const auto by_corner = [&](dvec2 m) {
            const dvec2 p = on_board(m, p1, h1);
            return std::abs(p.y) < model->half_breadth(p.x) + PIER_CLEAR;
        };
        at_pier = at_pier
            && (std::ranges::any_of(model->points, by_pier)
                || std::ranges::any_of(env.waters->pier_corners(), by_corner));
        return;
    }

    const bool corner = touching >= int(model->points.size());
    const dvec2 q = touch(env, touching, p1, h1).at;
    const dvec2 at = place_of(q, p1, h1);
    const dvec2 ahead = vec_from_course(h1, 1);
    ContactRecord c{.t = env.time, .lat_kn = sog(), .point_kn = point_velocity_kn(q), .point_m = at * NM};
    c.side_kn = std::abs(dot(c.point_kn, right_of(ahead)));
    c.reason = corner || env.waters->pier_at(at) ? ContactReason::pier
        : after.m[touching] > ASHORE             ? ContactReason::bottom
                                                 : ContactReason::shore;

    const auto fits = [&](dvec2 p, double h) { return worse(before, clearances(env, p, h)) < 0; };
    const auto lie = [&](dvec2 p, double h) { pos_x = p.x, pos_y = p.y, hdg = norm360(h); };

    bool& there = c.pier() ? at_pier : aground_now;
    if (!there) report(c);
    there = true;
    if (!c.pier()) touched = env.time;
    if (c.pier() && slide_along(env, before, p0, h0, dt)) return;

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
}
