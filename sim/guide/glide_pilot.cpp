#include "sim/guide/alongside.h"
#include "sim/guide/trial.h"

using namespace SimMath;

static constexpr double SLOW_AT = StopPilot::SLOW_AT;  // m off
static constexpr double SLOW = 2.8;                    // kn: a little less than what is asked
static constexpr double TOO_FAST = 100;                // kn, for more than that

// Metres short of the point where she stops if this is ordered in so many seconds; none if she passes it, or
// comes near it too fast.
static std::optional<double> ends_short(
    const Simulation& sim, Telegraph to, double later, double left, double course)
{
    constexpr double LONGEST = 3000;  // s
    Trial trial(sim);
    const dvec2 way = vec_from_course(course, 1);
    for (double t = 0; t < later || trial.ship.stw > 0.1; t += Trial::DT) {
        if (t >= later) trial.ship.telegraph = to;
        trial.sail();
        const double kn = dot(trial.ship.vel(), way);
        left -= kn * KN * Trial::DT;
        if (left < 0 || (left < SLOW_AT && kn > SLOW) || t > LONGEST) return {};
    }
    return left;
}

// Knots that she makes after so many seconds, if this is rung at a time before
static double way_after(Trial trial, Telegraph to, double rung, double seconds)
{
    for (double t = 0; t < seconds; t += Trial::DT) {
        if (t >= rung) trial.ship.telegraph = to;
        trial.sail();
    }
    return trial.ship.stw;
}

// The gentlest order astern that stops her within a few lengths. It stands for as long as he needs for the
// next one: by then it mustn't have taken her far astern.
static Telegraph brakes(const Simulation& sim, double hand)
{
    constexpr double STERNWAY = 0.8;  // kn
    Trial still(sim);
    still.head(sim.own().hdg, sim.own().hdg);
    still.steady(Telegraph::STOP, 0);
    if (way_after(still, Telegraph::SLOW_AST, 0, hand) < -STERNWAY) return Telegraph::DSLOW_AST;
    constexpr double FAR = 1e5;  // m: the last cables don't count
    const double room = 2.5 * sim.own().length_m;
    for (Telegraph to : {Telegraph::SLOW_AST, Telegraph::HALF_AST})
        if (ends_short(sim, to, 0, FAR + room, sim.own().hdg).value_or(0) > FAR) return to;
    return Telegraph::FULL_AST;
}

// Knots at which she comes to the point with her engine stopped: 0 if she doesn't, or not in time.
double GlidePilot::glides(const Simulation& sim, double left, double course, double seconds) const
{
    constexpr double COARSE = 2, LOST = 0.5;   // s, kn
    constexpr double TURNS = 300, ASTRAY = 8;  // s, degrees
    Trial trial(sim);
    const double late = pace.takes()[1].starts;
    const dvec2 way = vec_from_course(course, 1);
    for (double t = 0; t < seconds; t += COARSE) {
        if (t >= late) trial.ship.telegraph = Telegraph::STOP;
        trial.sail(COARSE);
        // Without the engine's stream on her rudder the wind may keep her from her course.
        if (t > TURNS && trial.ship.stw > 2 && trial.ship.helm_mode == HelmMode::autopilot
            && std::abs(ang_diff(trial.ship.ordered_course, trial.ship.hdg)) > ASTRAY)
            return 0;
        const double kn = dot(trial.ship.vel(), way), run = kn * KN * COARSE;
        if (left > SLOW_AT && left - run <= SLOW_AT && kn > SLOW - 0.2) return TOO_FAST;
        left -= run;
        if (left < 0) return kn;
        if (kn < LOST) break;
    }
    return 0;
}

// If STOP is asked for now
bool GlidePilot::stops_soon(const Simulation& sim) const
{
    constexpr double RUNS_DOWN = 25;  // s
    return way_after(Trial(sim), Telegraph::STOP, pace.seconds, pace.seconds + RUNS_DOWN) < 0.1;
}

Telegraph GlidePilot::choose(
    const Simulation& sim, Telegraph stands, double left, double course, double seconds) const
{
    constexpr double NEXT = 10, STEERS = 0.8;  // s until the next look, kn
    if (stands > Telegraph::STOP) {
        constexpr double NEAR = 20;  // m past it, which can be made good
        if (stops_soon(sim)) return Telegraph::STOP;
        const auto off = ends_short(sim, stands, 0, left + NEAR, course);
        if (!off) {
            // More only where it does good before he can take it off again.
            const Telegraph more = std::min(Telegraph(int(stands) + 1), Telegraph::FULL_AST);
            return way_after(Trial(sim), more, pace.seconds, 2 * pace.seconds) < 0 ? stands : more;
        }
        if (*off < 50 + 0.1 * left) return stands;
        return glides(sim, left, course, seconds) < TOO_FAST ? Telegraph::STOP : stands;
    }
    const double late = pace.takes()[1].starts;
    const Telegraph back = brakes(sim, late);
    if (!ends_short(sim, back, late + NEXT, left, course)) return back;
    const double kn = glides(sim, left, course, seconds);
    constexpr double NEAR = 200;  // m, where ahead would soon be followed by astern
    if (stands == Telegraph::STOP)
        return kn > 0 || sim.own().stw > 1.5 || left < NEAR ? stands : Telegraph::DSLOW;
    return kn > STEERS ? Telegraph::STOP : stands;
}

void GlidePilot::bring(Asks& asks, double left, double course, double seconds)
{
    const Simulation& sim = asks.sim;
    const double now = sim.time();
    const Telegraph has = sim.own().telegraph, asked = order.value_or(has);
    if (!given && has == asked) given = true, pace.saw(now - since);
    // What he hasn't rung in so long a time does nothing yet: another order would only keep him from it.
    if ((given || now - since > Pace::IGNORES) && now - looked >= 5) {
        looked = now;
        const Telegraph to = choose(sim, given ? asked : has, left, course, seconds);
        if (to != asked) order = to, since = now, given = to == has;
    }
    if (order) asks.telegraph(*order);
}
