#include "sim/gear/gear.h"

#include <glm/geometric.hpp>

using namespace SimMath;

static constexpr double OPEN_SEA_ANCHORAGE = 30;  // m, assumed where nobody has sounded

static double depth_for_anchor(const SimEnv& env, dvec2 nm)
{
    return env.waters ? env.depth(nm) : OPEN_SEA_ANCHORAGE;
}

// From her side to the shore, or to where a tug would touch the bottom.
double Gear::tug_room(const Vessel& own, const SimEnv& env, int side, const Tug& tug) const
{
    constexpr double DRAUGHT = 5, FAR = 200, STEP = 5;  // m
    const dvec2 station = own.pos() * NM + vec_from_course(own.hdg, tug.at * own.length_m),
                out = vec_from_course(own.hdg + 90 * side, 1);
    for (double off = 0; off < FAR; off += STEP)
        if (env.depth((station + out * (own.beam_m / 2 + off)) / NM) < DRAUGHT) return off;
    return FAR;
}

void Gear::step(Vessel& own, const SimEnv& env, double dt)
{
    if (anchor.down) anchor.step(own, dt, depth_for_anchor(env, anchor.pos));
    if (std::fmod(env.time, 1) < dt / 2)
        for (Tug& tug : tugs.tugs)
            if (tug.phase != TugPhase::off) tug.room = tug_room(own, env, tugs.side, tug);
    tugs.step(own, dt);
    moorings.step(own, dt);
}

NavStatus Gear::held(const Vessel& own, bool aground) const
{
    constexpr double DRAGS_KN = 3;  // over the ground: the anchor comes along
    if (moorings.fast) return NavStatus::moored;
    if (aground) return NavStatus::aground;
    return anchor.on_bottom() && own.sog() < DRAGS_KN ? NavStatus::anchored : NavStatus::underway;
}

void Gear::lose_power()
{
    anchor.heaving = false;
    for (MooringLine& line : moorings.lines)
        if (line.winch == Winch::heave) line.winch = Winch::hold;
}

bool Gear::tugs_available(const Vessel& own, const SimEnv& env) const
{
    return env.waters && std::abs(own.stw) < Tugs::V_LETGO && !moorings.fast;
}

bool Gear::tugs_make_fast(const Vessel& own, const SimEnv& env, int side, bool instant)
{
    if (!tugs_available(own, env)) return false;
    tugs.setup(own.hull());
    std::array<double, 2> room{};
    for (auto w : {Tugs::FWD, Tugs::AFT}) {
        room[w] = tug_room(own, env, side, tugs.tugs[w]);
        if (room[w] < Tugs::STANDOFF + tugs.tug_length()) return tugs.refuse(w, side), false;
    }
    for (auto w : {Tugs::FWD, Tugs::AFT}) tugs.tugs[w].room = room[w];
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
