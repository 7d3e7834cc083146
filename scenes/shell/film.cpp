#include "scenes/shell/film.h"
#include "sim/ship/ship_motion.h"
#include <algorithm>
#include <glm/geometric.hpp>

using namespace SimMath;

Film::Plan Film::plan(const TrackRecorder& track)
{
    constexpr double BRIDGE = 180, MOST = 1200, LEAST = 60;  // s of the run
    const double t0 = track.t_first(), t1 = track.t_last();
    const auto near = track.closest();
    const double closest = near.idx > 0 ? std::clamp(near.t, t0, t1) : t1 - 0.3 * (t1 - t0);
    double last = std::clamp(closest + BRIDGE / 2, t0, t1);
    double cut = std::max(t0, last - BRIDGE);
    last = std::min(t1, cut + BRIDGE);
    double first = std::max(t0, cut - MOST);
    if (cut - first < LEAST) first = t0, cut = std::lerp(t0, t1, 0.6), last = t1;
    return {{{0, DRONE, first, cut}, {DRONE, LENGTH, cut, last}}};
}

double Film::time_at(const Plan& shots, double at)
{
    const Shot& s = shots[at > shots[0].to];
    return std::lerp(s.begins, s.ends, std::clamp((at - s.from) / (s.to - s.from), 0., 1.));
}

Film::Film(const Simulation& s, std::shared_ptr<const TrackRecorder> t)
    : sim(s)
    , track(std::move(t))
    , shots(plan(*track))
    , nearest(track->closest().idx)
    , first_yaw(pose(0, shots[0].begins).hdg + 220)
    , bridge(s, track)
{
    rewind();
}

void Film::rewind()
{
    at = 0, playing = true;
    ships = sim.ships;
    // Her rudder and the ground had their say when it happened.
    for (Vessel& v : ships) v.rot = v.sway = v.rudder = v.ground_r = 0;
    water = dvec2(sim.own().pos_x, -sim.own().pos_y) * NM;
    wake.points.clear();
    turned.reset();
}

// So many times faster than she sailed, every swing of her bow in the sea would be a jerk: the mean of what
// is a moment on the film.
TrackRecorder::Pose Film::pose(int column, double time) const
{
    constexpr int N = 4;
    constexpr double MOMENT = 0.3;  // s of the film
    const Shot& shot = shots[time > shots[0].ends];
    const double half = MOMENT / 2 * (shot.ends - shot.begins) / (shot.to - shot.from);
    TrackRecorder::Pose mean = track->pose(column, time);
    dvec2 pos = mean.pos;
    double turn = 0;
    for (int i = 1; i <= N; ++i)
        for (double side_of : {-1, 1}) {
            const auto p = track->pose(column, time + side_of * half * i / N);
            pos += p.pos, turn += ang_diff(mean.hdg, p.hdg);
        }
    mean.pos = pos / (2. * N + 1), mean.hdg = norm360(mean.hdg + turn / (2 * N + 1));
    return mean;
}

// Over the ground, from where she was and where she came: a ship may go astern, or sideways to her berth.
dvec2 Film::velocity(int column, double time) const
{
    constexpr double APART = 4;  // s
    const double from = std::max(time - APART, track->t_first()),
                 to = std::min(time + APART, track->t_last());
    return to > from ? (track->pose(column, to).pos - track->pose(column, from).pos) * 3600. / (to - from)
                     : dvec2(0);
}

// How she turned, and the rudder that holds a ship in such a turn: the track has no other.
void Film::steer(double time, ShipPose& p) const
{
    constexpr double APART = 4;           // s
    constexpr double TURNS = 1.2;         // radians that she turns in a length of way, for a radian of rudder
    constexpr double MOST = 35, WAY = 2;  // degrees; kn, below which a rudder holds nothing
    p.rot = ang_diff(pose(0, time - APART).hdg, pose(0, time + APART).hdg) / (2 * APART);
    if (p.stw > WAY) p.rudder = std::clamp(p.rot * sim.own().length_m / (p.stw * KN) / TURNS, -MOST, MOST);
}

void Film::show(double dt, Moment& now, Outlook& from)
{
    dt = playing ? std::min({dt, 0.1, LENGTH - at}) : 0;  // a slow frame costs no stretch of the run
    at += dt;
    playing &= at < LENGTH;
    sail(dt, now);
    from = {};
    from.by_hand = true;
    if (from_drone())
        from_above(from);
    else
        from_bridge(dt, from);
}

void Film::sail(double dt, Moment& now)
{
    const double time = run_time();
    now.time = sim.time() + at;
    const auto shown = track->shown(time);
    now.signals = shown.signals, now.power = shown.power;
    now.ships.resize(ships.size());

    // Seen at her own speed the waves are waves; at the film's they would be a flicker.
    const dvec2 way = velocity(0, time);
    water += dvec2(way.x, -way.y) * KN * dt;
    const dvec2 here = pose(0, time).pos;
    now.drift = dvec2(here.x, -here.y) * NM - water;

    SimEnv env = sim.env();
    env.time = now.time;
    int barge = track->ships();
    for (size_t i = 0; i < ships.size(); ++i) {
        Vessel& v = ships[i];
        const auto place = pose(int(i), time);
        const dvec2 vel = velocity(int(i), time), ahead = vec_from_course(place.hdg, 1);
        v.pos_x = place.pos.x - now.drift.x / NM, v.pos_y = place.pos.y + now.drift.y / NM;
        v.hdg = place.hdg, v.stw = dot(vel, ahead), v.vel_x = vel.x, v.vel_y = vel.y;
        if (sim.sea && dt > 0) ShipMotion::step(v, *sim.sea, env, dt);
        v.pos_x = place.pos.x, v.pos_y = place.pos.y;

        ShipPose& p = now.ships[i];
        p = {.pos = place.pos, .hdg = place.hdg, .vel = vel, .stw = v.stw};
        p.heave = v.motion.heave, p.pitch = v.motion.pitch, p.roll = v.motion.roll;
        p.rpm = v.engine.rpm_full * std::clamp(v.stw / v.hull().kn, -1., 1.);
        if (i > 0 && sim.targets[i - 1].tow) {
            const auto towed = pose(barge++, time);
            p.tow = towed.pos, p.tow_hdg = towed.hdg;
        }
    }
    steer(time, now.ships[0]);
    me = now.ships[0];
    now.making_way = std::abs(me.stw) > 0.5;
    lay_wake(time);
    now.wake.assign(wake.points.begin(), wake.points.end());
}

// Along her way since the last frame; at first, along as much of it as can be seen.
void Film::lay_wake(double time)
{
    constexpr double SEEN = 1200, STEP = 2;  // s
    Vessel& own = ships[0];
    const auto put = [&](double t) {
        const auto p = pose(0, t);
        own.pos_x = p.pos.x, own.pos_y = p.pos.y, own.hdg = p.hdg;
        own.stw = dot(velocity(0, t), vec_from_course(p.hdg, 1));
    };
    if (wake.points.empty() || time < wake_at) {
        put(wake_at = std::max(track->t_first(), time - SEEN));
        wake.reset(own);
    }
    while (wake_at < time) {
        put(wake_at = std::min(wake_at + STEP, time));
        wake.record(own);
    }
}

void Film::from_above(Outlook& o) const
{
    const double f = at / DRONE, time = run_time();
    const auto own = pose(0, time);
    const dvec2 to = nearest > 0 ? (pose(nearest, time).pos - own.pos) * NM : dvec2(0);
    const double away = length(to);
    o.from = Outlook::From::orbit;
    o.orbit_yaw = first_yaw + 100 * f;
    o.orbit_pitch = std::lerp(16., 30., f);
    o.orbit_dist = std::clamp(0.45 * away, 450., 1500.);
    double aside = std::min(0.25 * away, 0.4 * o.orbit_dist);  // farther, and she'd leave the picture
    if (const double sight = sim.vis_nm * NM; sight > 0) {     // in fog there may be nothing else to see
        o.orbit_dist = std::max(std::min(o.orbit_dist, 0.2 * sight), 1.1 * sim.own().length_m);
        aside = std::clamp(sight - away, 0., std::min(aside, 0.4 * o.orbit_dist));
    }
    const dvec2 middle = to * aside / std::max(away, 1.), ahead = vec_from_course(own.hdg, 1);
    o.orbit_focus = glm::dvec3(dot(middle, right_of(ahead)), 12, -dot(middle, ahead));
}

// Towards the other ship as far as the windows allow; once abaft the beam she is looked for where she went.
void Film::from_bridge(double dt, Outlook& o)
{
    constexpr double WIDEST = 45, EASE = 0.25;  // degrees, s
    const double time = run_time();
    const auto own = pose(0, time);
    double off = 0;
    if (nearest > 0) {
        off = off_bow(own.hdg, pose(nearest, time).pos - own.pos);
        if (std::abs(off) < 90) side = off < 0 ? -1 : 1;
        off = std::abs(off) < 90 ? std::clamp(off, -WIDEST, WIDEST) : side * WIDEST;
    }
    turned = turned ? *turned + (off - *turned) * (1 - std::exp(-dt / EASE)) : off;
    o.from = Outlook::From::bridge;
    o.yaw = *turned, o.pitch = -2;
}
