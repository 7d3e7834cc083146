#include "sim/ship/vessel.h"
#include "sim/ship/sim_env.h"

using namespace SimMath;

Vessel::Vessel(
    std::string ident, std::shared_ptr<const MMGModel> mmg, double heading, double speed, Telegraph order)
    : id(std::move(ident))
    , name(id)
    , model(std::move(mmg))
    , length_m(model->h.L)
    , beam_m(model->h.B)
    , ship_type(model->h.type)
    , ordered_course(heading)
    , telegraph(order)
    , hdg(heading)
    , stw(speed)
    , engine(model->engine())
{
    engine.run(order);
    rpm = engine.rpm;
    update_velocity({});
}

void Vessel::place(dvec2 nm, double heading)
{
    pos_x = nm.x, pos_y = nm.y;
    hdg = ordered_course = norm360(heading);
    sway = rot = 0;
    update_velocity({});
}

void Vessel::update_velocity(dvec2 stream)
{
    const dvec2 v = vec_from_course(hdg, stw) + vec_from_course(hdg + 90, sway) + stream;
    vel_x = v.x, vel_y = v.y;
    has_course = sog() >= (has_course ? 0.2 : 0.3);  // at anchor it doesn't come and go with every wave
}

dvec2 Vessel::point_velocity_kn(dvec2 m) const
{
    const dvec2 ahead = vec_from_course(hdg, 1), abeam = right_of(ahead);
    return vel() + (m.x * abeam - m.y * ahead) * (rot * DEG / KN);
}

// The stream changes slowly: it is looked at once a second.
dvec2 Vessel::stream_at(const SimEnv& env)
{
    if (!env.waters) {
        shear_kn = {};
        sampled = -1e300;
        return {};
    }
    if (std::abs(env.time - sampled) < 1 - 1e-9) return cur;
    sampled = env.time;
    const dvec2 ahead = vec_from_course(hdg, 1), abeam = right_of(ahead);
    const dvec2 station = ahead * (length_m * STATION / NM);
    cur = env.waters->stream(pos(), env.time);
    const dvec2 fore = env.waters->stream(pos() + station, env.time) - cur;
    const dvec2 aft = env.waters->stream(pos() - station, env.time) - cur;
    shear_kn = {glm::dot(fore, abeam), glm::dot(aft, abeam)};
    return cur;
}

void Vessel::step(const SimEnv& env, double dt)
{
    const dvec2 p0 = pos();
    const double h0 = hdg;
    const bool near_ground = env.waters && (aground_now || !clear_water(env));
    Clearances before;
    if (near_ground) before = clearances(env, p0, h0);

    cur = stream_at(env);
    model->update(*this, env, dt);
    making_way = std::abs(stw) > (making_way ? 0.5 : 0.8);  // no wave changes it
    ground_r = 0;
    if (near_ground) bottom_reaction(env, before, h0, dt);
    update_velocity(cur);
    pos_x += vel_x * dt / 3600;
    pos_y += vel_y * dt / 3600;

    if (near_ground)
        resolve_contact(env, before, p0, h0, dt);
    else
        aground_now = at_pier = false;
}
