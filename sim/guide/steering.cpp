#include "sim/guide/steering.h"
#include "base/text.h"

using namespace SimMath;

namespace {

constexpr double DT = 1;  // s, of a trial

// A copy that runs straight on where she is, alone in the sea.
struct Trial {
    Vessel ship;
    SimEnv env;

    explicit Trial(const Simulation& sim)
        : ship(sim.own())
        , env(sim.env())
    {
        env.others = {};
        ship.helm_mode = HelmMode::hand, ship.ordered_rudder = ship.rudder = 0;
    }
    void step()
    {
        ship.sway = ship.rot = 0;
        const double hdg = ship.hdg;
        ship.model->update(ship, env, DT);
        ship.hdg = hdg;
    }
    void steady(Telegraph order, double kn)
    {
        ship.telegraph = order, ship.stw = kn;
        ship.engine = ship.model->engine();
        ship.engine.run(order);
    }
};

}

double run_down(const Simulation& sim, std::initializer_list<Leg> legs, double kn)
{
    Trial trial(sim);
    const double stream = dot(trial.ship.cur, vec_from_course(trial.ship.hdg, 1));
    double run = 0;
    for (const Leg& leg : legs) {
        trial.ship.telegraph = leg.order;
        const bool last = &leg == legs.end() - 1;
        for (double t = 0; last ? t < 3000 && trial.ship.stw + stream > kn : t < leg.seconds; t += DT) {
            trial.step();
            run += (trial.ship.stw + stream) * KN * DT;
        }
    }
    return run;
}

Telegraph order_below(const Simulation& sim, double kn)
{
    for (int i = int(Telegraph::NAV); i < int(Telegraph::DSLOW); ++i) {
        Trial trial(sim);
        trial.steady(Telegraph(i), kn);
        for (double t = 0; t < 5; t += DT) trial.step();
        if (trial.ship.stw <= kn) return Telegraph(i);
    }
    return Telegraph::DSLOW;
}

void SpeedPilot::give(Asks& asks, Telegraph to, double stands)
{
    const double now = asks.sim.time();
    if (!order || (to != *order && now - since >= stands)) order = to, since = now;
    asks.telegraph(*order);
}

void SpeedPilot::keep(Asks& asks, double kn)
{
    const bool due = !order || asks.sim.time() - since >= 60;
    give(asks, due ? order_below(asks.sim, kn) : *order);
}

// A ship that must be told of a turn
static bool in_sight(const Simulation& sim)
{
    return std::ranges::any_of(sim.watch.now.others, [&](const Contact& c) {
        const double range = distance(c.pos, sim.own().pos());
        const Approach pass = sim.watch.approach(c);
        return c.moves() && !c.barge() && range < (sim.vis_nm > 0 ? std::min(sim.vis_nm, 6.) : 6)
            && pass.cpa < 2 && pass.tcpa > 0;
    });
}

void CoursePilot::steer(Asks& asks, double wanted, bool at_once)
{
    const Vessel& own = asks.sim.own();
    if (own.sog() > 2 && std::abs(own.rot) < 0.1) drift = std::clamp(ang_diff(own.hdg, own.cog()), -20., 20.);
    wanted = std::round(norm360(wanted - drift));
    const double now = asks.sim.time(), off = course ? std::abs(ang_diff(*course, wanted)) : 180;
    if (off >= 3 && (at_once || !course || now - since >= 60)) {
        course = norm360(wanted), since = now;
        const double turn = ang_diff(own.hdg, *course);
        blasts = std::abs(turn) < Rule34Watch::TURN || !in_sight(asks.sim) ? 0 : turn > 0 ? 1 : 2;
    }
    asks.course(*course);
    if (blasts && now - since < 60) asks.whistle(blasts, since);
}

// The course of the leg, and a few degrees towards it when she is beside it. A turn is ordered as early as
// she needs it.
void CoursePilot::follow(Asks& asks, double aside)
{
    const Vessel& own = asks.sim.own();
    const dvec2 at = own.pos() * NM;
    const auto way = [&](size_t i) { return route[i] - route[i - 1]; };
    const size_t before = leg;
    for (; leg + 1 < route.size(); ++leg) {
        const double left = length(way(leg)) - dot(at - route[leg - 1], normalize(way(leg)));
        const double turn = std::abs(ang_diff(course_of(way(leg)), course_of(way(leg + 1)))) * DEG;
        const double advance
            = own.length_m * (0.8 + 2 * std::tan(std::min(turn, 1.6) / 2)) + 15 * own.sog() * KN;
        if (left > advance) break;
    }
    const dvec2 line = way(leg);
    const double beside = dot(at - route[leg - 1], right_of(normalize(line)));
    steer(
        asks, course_of(line) - std::clamp(std::atan(beside / 600) / DEG, -30., 30.) + aside, leg != before);
}

// The fastest order after which she can still be slowed down in time: to 3 kn three cables off, then to a
// stop.
void StopPilot::bring(Asks& asks, double left, Telegraph most)
{
    const Simulation& sim = asks.sim;
    const Vessel& own = sim.own();
    if (speed.order && sim.time() - speed.since < 30) return void(asks.telegraph(*speed.order));
    constexpr double CABLES = 556;
    const bool far_off = left > CABLES;
    const double room = far_off ? left - CABLES : left, kn = far_off ? 2.8 : 0.2;
    const Telegraph brake = own.stw > 2 ? Telegraph::HALF_AST : Telegraph::SLOW_AST;
    Telegraph best = own.stw > 0.3 ? brake : Telegraph::STOP;
    for (Telegraph to : {most, Telegraph::SLOW, Telegraph::DSLOW, Telegraph::STOP}) {
        if (to < most || (!far_off && to < Telegraph::DSLOW)) continue;
        if (run_down(sim, {{own.telegraph, 15}, {to, 30}, {brake, 0}}, kn) > room) continue;
        best = to;
        break;
    }
    if (best != speed.order) speed.order = best, speed.since = sim.time();
    asks.telegraph(*speed.order);
}

double keep_clear(const Simulation& sim, double course, double pass, double least_length)
{
    const Situation& s = sim.watch.now;
    double best = 0, widest = -1;
    for (double turn = 0; turn <= 60; turn += 5) {
        double room = 1e9;
        constexpr double TURNING = 60. / 3600;  // h
        const dvec2 at = s.own.pos + s.own.vel * TURNING,
                    vel = vec_from_course(course + turn, std::max(s.own.stw, 1.));
        for (const Contact& c : s.others) {
            if (!c.moves() || c.barge() || c.length_m < least_length || distance(c.pos, s.own.pos) > 5)
                continue;
            const auto a = cpa_between(at, vel, c.pos + c.vel * TURNING, c.vel);
            if (a.tcpa > 0 && a.tcpa < 20) room = std::min(room, a.cpa);
        }
        if (room > widest + 0.02) best = turn, widest = room;
        if (room >= pass) break;
    }
    return best;
}
