#include "sim/gear/tugs.h"

#include <utility>

using namespace SimMath;

namespace {

constexpr double REACT[] = {4, 6, 3, 7, 5, 8, 4.5, 3.5};  // s, in turn
constexpr double WARN_EVERY = 40;                         // s between complaints of one kind
constexpr double LETGO_HOLD = 15;                         // s above V_LETGO before they go
constexpr double MOVE = 1.8;                              // m/s of a tug beside the hull
constexpr double TURN = 0.12;                             // rad/s
constexpr double AT_HULL = 0.01;                          // m
constexpr double PARALLEL = 12;                           // m that a tug needs lying along the ship

int sign(double x)
{
    return (x > 0) - (x < 0);
}

}

void Tugs::setup(const HullRecord& hull)
{
    L = hull.L;
    double displacement = (hull.vol_load > 0 ? hull.vol_load : hull.vol) * 1.025;  // t
    bp = std::clamp(displacement / 1800, 40.0, 75.0) * 9810;
}

void Tugs::say(Which w, TugSays what)
{
    if (lines.size() == 8) lines.erase(lines.begin());
    lines.push_back(talk.say(what,
        {.aft = w == AFT,
            .starboard = side > 0,
            .power = std::abs(tugs[w].act) >= 1 ? "full" : "half",
            .kn = std::abs(stw_last)}));
}

std::vector<SpokenLine> Tugs::take_lines()
{
    return std::exchange(lines, {});
}

void Tugs::make_fast(int on_side, bool instant, double stw)
{
    fast = true;
    side = on_side < 0 ? -1 : 1;
    too_fast = 0;
    stw_last = stw;
    for (auto& tug : tugs) {
        double ahead = tug.at > 0 ? 60 : -60;  // one comes from ahead, the other from astern
        tug = {.at = tug.at,
            .phase = instant ? TugPhase::fast : TugPhase::approach,
            .room = tug.room,
            .from = std::clamp(tug.room - PARALLEL, 3.0, 130.0)};
        if (!instant) tug.pose = {tug.from, ahead, PI / 2};
    }
    waiting = !instant && std::abs(stw) > V_WARN;
    if (instant) return;
    if (waiting) {
        warned_approach = clock;
        say(FWD, TugSays::approach_slow);
    } else {
        say(FWD, TugSays::coming);
        say(AFT, TugSays::coming);
    }
}

void Tugs::refuse(Which w, int on_side)
{
    const int before = std::exchange(side, on_side);
    say(w, TugSays::no_berth);
    side = before;
}

void Tugs::let_go(bool quiet)
{
    bool were_fast = std::exchange(fast, false);
    waiting = false;
    for (Which w : {FWD, AFT}) {
        auto& tug = tugs[w];
        auto before = tug.phase;
        tug = {.at = tug.at, .pose = tug.pose, .room = tug.room};
        if (!were_fast) continue;
        if (before == TugPhase::approach) tug.phase = TugPhase::clear;
        if (before != TugPhase::fast && before != TugPhase::line) continue;
        tug.phase = TugPhase::letgo;
        if (!quiet) say(w, TugSays::letgo);
    }
}

void Tugs::reset()
{
    Tugs none;
    none.bp = bp;
    none.L = L;
    none.side = side;
    *this = none;
}

void Tugs::set_order(Which w, double power)
{
    if (!fast) return;
    const double wanted = std::clamp(std::round(power * 2) / 2, -1.0, 1.0);
    if (wanted < 0 && !floats(w, LINE_LEN)) return say(w, TugSays::no_pull);
    tugs[w].order = wanted;
}

void Tugs::step(Vessel& ship, double dt)
{
    clock += dt;
    stw_last = ship.stw;
    hold_off();
    for (Which w : {FWD, AFT}) pass_time(w, dt);
    for (Which w : {FWD, AFT}) move(w, dt);
    if (!fast || out_of_room() || warn_or_leave(dt)) return;
    for (Which w : {FWD, AFT}) {
        if (!is_fast(w)) continue;
        answer(w, dt);
        work(w, dt);
        double force = force_of(w, ship.stw);
        ship.ext_y += force;
        ship.ext_n += force * tugs[w].at * L;
    }
}

static bool coming(const Tug& tug)
{
    return tug.phase == TugPhase::approach || tug.phase == TugPhase::line;
}

// Too fast to come alongside: they keep off until she has slowed down.
void Tugs::hold_off()
{
    bool wait = std::abs(stw_last) > V_WARN && (coming(tugs[FWD]) || coming(tugs[AFT]));
    if (wait && (!waiting || clock - warned_approach >= WARN_EVERY)) {
        warned_approach = clock;
        say(FWD, TugSays::approach_slow);
    }
    if (waiting && !wait && fast) {
        say(FWD, TugSays::coming);
        say(AFT, TugSays::coming);
    }
    waiting = wait;
}

void Tugs::pass_time(Which w, double dt)
{
    auto& tug = tugs[w];
    if (!(waiting && coming(tug))) tug.pt += dt;
    auto next = [&](double after, TugPhase to) {
        if (tug.pt < after) return false;
        tug.phase = to;
        tug.pt = 0;
        return true;
    };
    switch (tug.phase) {
    case TugPhase::approach:
        if (next(APPROACH, TugPhase::line)) say(w, TugSays::line);
        break;
    case TugPhase::line:
        if (next(LINE, TugPhase::fast)) say(w, TugSays::fast);
        break;
    case TugPhase::letgo:
        if (next(LETGO, TugPhase::clear)) say(w, TugSays::clear);
        break;
    case TugPhase::clear:
        next(CLEAR, TugPhase::off);
        break;
    default:
        break;
    }
}

double Tugs::standoff(Which w) const
{
    auto& tug = tugs[w];
    if (coming(tug)) return 3;
    if (tug.phase != TugPhase::fast) return STANDOFF;
    double power = std::abs(tug.now) > 1e-5 ? tug.now : tug.act;
    return power > 0 ? 0 : power < 0 ? LINE_LEN : STANDOFF;
}

void Tugs::move(Which w, double dt)
{
    auto& tug = tugs[w];
    auto& pose = tug.pose;
    switch (tug.phase) {
    case TugPhase::off:
        break;
    case TugPhase::approach: {
        double e = smoothstep(0, APPROACH, tug.pt);
        pose = {std::lerp(tug.from, 3, e), std::lerp(tug.at > 0 ? 60 : -60, 0, e), std::lerp(PI / 2, 1, e)};
        break;
    }
    case TugPhase::line:
        pose = {3, 0, 1};
        break;
    case TugPhase::fast:  // with way on the ship she can't lie square to her
        pose.off = toward(pose.off, standoff(w), MOVE * dt);
        pose.along = toward(pose.along, 0, MOVE * dt);
        pose.th
            = toward(pose.th, sign(stw_last) * std::clamp((std::abs(stw_last) - 1) / 3, 0.0, 1.0), TURN * dt);
        break;
    case TugPhase::letgo:
        pose.off = toward(pose.off, 12, 0.6 * MOVE * dt);
        pose.th = toward(pose.th, 0.9, TURN * dt);
        break;
    case TugPhase::clear:
        pose.off = toward(pose.off, std::clamp(tug.room - PARALLEL, 3.0, 170.0), 3 * dt);
        pose.along = toward(pose.along, -50, dt);
        pose.th = toward(pose.th, PI / 2 + 0.6, TURN * dt);
        break;
    }
}

// The ship comes so near the shore that a tug would lie on it. True when they have gone.
bool Tugs::out_of_room()
{
    for (Which w : {FWD, AFT}) {
        Tug& tug = tugs[w];
        if (tug.phase != TugPhase::fast && tug.phase != TugPhase::line) continue;
        if (!floats(w, std::min(tug.pose.off, STANDOFF))) {
            say(w, TugSays::no_room);
            let_go(true);
            return true;
        }
        if (tug.order >= 0 || floats(w, LINE_LEN)) continue;
        say(w, TugSays::no_pull);
        tug.order = tug.act = 0;
    }
    return false;
}

// A ship that tows her tugs along can girt them. True when they have gone.
bool Tugs::warn_or_leave(double dt)
{
    double speed = std::abs(stw_last);
    if (speed > V_WARN && clock - warned >= WARN_EVERY && (is_fast(FWD) || is_fast(AFT))) {
        warned = clock;
        say(int(clock / WARN_EVERY) % 2 ? AFT : FWD, TugSays::fast_warn);
    }
    too_fast = speed > V_LETGO ? too_fast + dt : 0;
    if (too_fast < LETGO_HOLD) return false;
    say(FWD, TugSays::danger);
    let_go(true);
    for (auto& tug : tugs)
        if (tug.phase == TugPhase::letgo) tug.phase = TugPhase::clear;
    return true;
}

void Tugs::answer(Which w, double dt)
{
    auto& tug = tugs[w];
    if (tug.order == tug.act) {
        tug.react.reset();
        return;
    }
    if (!tug.react) tug.react = REACT[next_react++ % std::size(REACT)];
    *tug.react -= dt;
    if (*tug.react > 0) return;
    tug.react.reset();
    tug.act = tug.order;
    say(w, tug.act > 0 ? TugSays::push : tug.act < 0 ? TugSays::pull : TugSays::stop);
}

void Tugs::work(Which w, double dt)
{
    auto& tug = tugs[w];
    if (tug.swap > 0) {
        tug.swap = std::max(tug.swap - dt, 0.0);
        tug.now = 0;
    } else if (tug.act * tug.now < 0) {
        tug.now = toward(tug.now, 0, dt / RAMP);
        if (tug.now == 0) tug.swap = SWAP;
    } else {
        bool in_place = tug.act > 0 ? tug.pose.off <= AT_HULL : tug.pose.off >= STANDOFF - AT_HULL;
        if (tug.now != 0 || in_place) tug.now = toward(tug.now, tug.act, dt / RAMP);
    }
}

int Tugs::direction(double power) const
{
    return -side * sign(power);
}

double Tugs::speed_effect(double stw)
{
    return std::clamp((V_ZERO - std::abs(stw)) / (V_ZERO - V_FULL), 0.0, 1.0);
}

double Tugs::force_of(Which w, double stw) const
{
    auto& tug = tugs[w];
    if (!is_fast(w)) return 0;
    if (tug.now > 0 ? tug.pose.off > AT_HULL : tug.pose.off < STANDOFF - AT_HULL) return 0;
    return direction(tug.now) * std::abs(tug.now) * bp * speed_effect(stw);
}
