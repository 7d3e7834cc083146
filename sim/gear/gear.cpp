#include "sim/gear/gear.h"

#include <glm/geometric.hpp>

using namespace SimMath;

static constexpr double OPEN_SEA_ANCHORAGE = 30;  // m, assumed where nobody has sounded

static double depth_for_anchor(const SimEnv& env, dvec2 nm)
{
    return env.waters ? env.depth(nm) : OPEN_SEA_ANCHORAGE;
}

void Gear::step(Vessel& own, const SimEnv& env, double dt)
{
    if (anchor.down) anchor.step(own, dt, depth_for_anchor(env, anchor.pos));
    tugs.step(own, dt);
    moorings.step(own, dt);
}

bool Gear::tugs_available(const Vessel& own, const SimEnv& env) const
{
    return env.waters && std::abs(own.stw) < Tugs::V_LETGO && !moorings.fast;
}

bool Gear::tugs_make_fast(const Vessel& own, const SimEnv& env, int side, bool instant)
{
    if (!tugs_available(own, env)) return false;
    tugs.setup(own.hull());
    tugs.make_fast(side, instant, own.stw);
    return true;
}

const BerthFace* Gear::berth_alongside(const Vessel& own, const SimEnv& env)
{
    if (!env.waters) return nullptr;
    for (auto& face : env.waters->faces()) {
        dvec2 r = own.pos() * NM - face.root;
        double along = dot(r, face.along()), gap = dot(r, face.normal) - own.beam_m / 2;
        double off = std::abs(ang_diff(own.hdg, face.hdg_in));
        if (along > 0 && along < face.len && gap > -3 && gap < 6 && (off < 10 || off > 170)) return &face;
    }
    return nullptr;
}

bool Gear::can_make_fast(const Vessel& own, const SimEnv& env) const
{
    return !moorings.fast && own.sog() < 0.4 && berth_alongside(own, env);
}

bool Gear::moor_make_fast(Vessel& own, const SimEnv& env)
{
    if (!can_make_fast(own, env)) return false;
    auto* face = berth_alongside(own, env);
    moorings.make_fast(own, face->root, face->head);
    own.telegraph = Telegraph::STOP;
    return true;
}

void Gear::let_go_anchor(const Vessel& own, const SimEnv& env, double shackles, int side)
{
    if (!side) side = ang_diff(own.hdg, env.wind_dir) >= 0 ? 1 : -1;
    anchor.setup(own.hull());
    anchor.let_go(own, depth_for_anchor(env, anchor.hawse(own)), shackles, side);
}
