#include "sim/guide/anchor_pilot.h"
#include "sim/guide/trial.h"

using namespace SimMath;

static constexpr double COARSE = 2, LONGEST = 1500;  // s
static constexpr double NEXT = 12;                   // s, until the next look
static constexpr double NOWHERE = 2000;              // m, what a way costs that leads to no anchorage
static constexpr double SPARE = 400;                 // s before the end, in which a mistake can be made good
static constexpr double AWAY = 180;                  // s for which nobody may look at the card
static constexpr double STERNWAY = 0.9;              // kn that she may have gathered by then
static constexpr double BESIDE = 50;                 // m past the position, where she is still at it
static constexpr double STOPPED = 0.2, SLOW = 0.5;   // kn over the ground; at which it goes well
static constexpr double SLOW_ENOUGH = 0.9;           // kn, at which it may go at all

static double kept(const Simulation& sim)
{
    return sim.course_steered().value_or(norm360(std::round(sim.own().hdg)));
}

static double headway(const Vessel& ship)
{
    return dot(ship.vel(), vec_from_course(ship.hdg, 1));
}

// m that the position lies ahead of her
static double room(const Vessel& ship, dvec2 place)
{
    return dot(place - ship.pos() * NM, vec_from_course(ship.hdg, 1));
}

static bool past(const Vessel& ship, dvec2 place)
{
    return room(ship, place) < -BESIDE;
}

void Bell::look(const Simulation& sim)
{
    const Telegraph now = sim.own().telegraph;
    pace.run(sim.speed, !given);
    if (now == seen) return;
    // What he rang by mistake is taken back at once.
    if (seen && now == order && now != Telegraph::STOP) (now < Telegraph::STOP ? ahead : astern) = sim.time();
    seen = now;
    if (now != order || given) return;
    if (!overlooked(sim)) pace.saw(sim.time() - since);
    given = true, missed = 0;
}

void Bell::choose(const Simulation& sim, Telegraph to)
{
    if (order == to) return;
    missed += !given;
    order = to, since = sim.time(), given = sim.own().telegraph == to;
}

bool Bell::overlooked(const Simulation& sim) const
{
    return sim.time() - since > (1 + missed) * (2 * pace.seconds + 20);
}

bool Bell::waits(const Simulation& sim) const
{
    return !given && !overlooked(sim);
}

double Bell::rests(const Simulation& sim, Telegraph next) const
{
    if (next == Telegraph::STOP) return 0;
    return (next < Telegraph::STOP ? astern : ahead) + RESTS - sim.time();
}

// The gentlest order that takes the way off her in time, before she has run past the position: in a gale that
// is STOP. More is held in reserve, for who gives it late.
void AnchorPilot::learn_to_stop(const Simulation& sim, dvec2 place)
{
    constexpr double CREEPS = 2;  // kn, at least, on the way there
    const auto from = [&](double kn, Telegraph to, bool eases) {
        Trial trial(sim);
        Vessel& ship = trial.ship;
        trial.head(ship.hdg, ship.hdg);
        trial.steady(Telegraph::DSLOW, kn);
        ship.telegraph = to;
        const dvec2 at = ship.pos(), ahead = vec_from_course(ship.hdg, 1);
        const double hdg = ship.hdg;
        double t = 0;
        const auto down_to = [&](double least) {
            for (; t < LONGEST && headway(ship) > least; t += COARSE) {
                if (eases) ship.telegraph = eased(to, headway(ship));
                trial.sail(COARSE);
            }
            const dvec2 run = (ship.pos() - at) * NM;
            return Stop{t, dot(run, ahead), dot(run, right_of(ahead)), ang_diff(hdg, ship.hdg)};
        };
        const Stop slow = down_to(SLOW_ENOUGH);
        return Stops{slow, down_to(STOPPED)};
    };
    const double way_on = std::max(headway(sim.own()), CREEPS), goes = room(sim.own(), place);
    const auto enough = [&](Telegraph to) {
        const Stop s = from(way_on, to, false).still;
        const double runs = std::max(0., goes - s.ahead) / (way_on * KN);
        return loses[size_t(to)] > 1 && s.ahead < goes + BESIDE && sim.time() + runs + s.seconds < by;
    };
    learnt = sim.time();
    for (size_t to = size_t(Telegraph::STOP); to < loses.size(); ++to) {
        Trial trial(sim);
        trial.head(sim.own().hdg, sim.own().hdg);
        trial.steady(Telegraph(to), 1);
        for (double t = 0; t < AWAY; t += COARSE) trial.sail(COARSE);
        loses[to] = 1 - trial.ship.stw;
    }
    brake = Telegraph::STOP;
    while (brake < Telegraph::FULL_AST && !enough(brake)) brake = Telegraph(int(brake) + 1);
    const size_t fastest = size_t(std::max(6., way_on + 2));
    stops.resize(1);
    while (stops.size() <= fastest) stops.push_back(from(double(stops.size()), brake, true));
}

// The order astern, or a gentler one at so little way: forgotten, it mustn't take her out of her place again.
Telegraph AnchorPilot::eased(Telegraph to, double kn) const
{
    const Telegraph least = kn < loses[size_t(Telegraph::STOP)] ? Telegraph::STOP : Telegraph::DSLOW_AST;
    while (to > least && loses[size_t(to)] > kn + STERNWAY) to = Telegraph(int(to) - 1);
    return to;
}

// Faster than was tried, as after a mistaken FULL, she runs on by the square of her speed.
AnchorPilot::Stop AnchorPilot::stop_from(double kn, Stop Stops::*to) const
{
    const double tried = double(stops.size()) - 1, more = std::max(kn / tried, 1.),
                 at = std::clamp(kn, 0., tried - 0.001), f = at - std::floor(at);
    const Stop &a = stops[size_t(at)].*to, &b = stops[size_t(at) + 1].*to;
    return {more * std::lerp(a.seconds, b.seconds, f), more * more * std::lerp(a.ahead, b.ahead, f),
        more * more * std::lerp(a.aside, b.aside, f), std::lerp(a.turned, b.turned, f)};
}

// What it costs to let go there, so many seconds from now: in metres off the position, and what else is worth
// so many. Where the anchor may not go at all it costs more than any anchorage.
double AnchorPilot::drops(
    const Simulation& sim, dvec2 place, dvec2 at, double hdg, double kn, double later) const
{
    constexpr double NEAR = 25, FAR = 45, OFF = 90;        // m
    constexpr double HEADS = 15, ASKEW = 27, ACROSS = 29;  // degrees off the wind
    const double now = sim.time(), left = std::min(by, over - SPARE) - now,
                 too_late = over - bell.pace.seconds - now;
    const dvec2 bow = vec_from_course(hdg, distance(sim.gear.anchor.hawse(sim.own()), sim.own().pos()) * NM);
    const double off = std::abs(ang_diff(hdg, sim.wind_dir)),
                 miss = Anchoring::distance_to(place, at, at + bow);
    const bool goes = miss < OFF && off < ACROSS && kn <= SLOW_ENOUGH && later < too_late;
    return std::max(0., miss - NEAR) + 5 * std::max(0., miss - FAR) + 4 * std::max(0., off - HEADS)
        + 20 * std::max(0., off - ASKEW) + 1200 * std::max(0., kn - SLOW) + 0.1 * later
        + std::max(0., later - left) + 10 * std::max(0., later - too_late) + !goes * NOWHERE;
}

// First it is reckoned when to stop her; then she is stopped there, for a ship that still turns doesn't stop
// as one that runs straight.
double AnchorPilot::costs(const Simulation& sim, const Way& way, dvec2 place) const
{
    const Vessel& own = sim.own();
    const double hand = bell.pace.seconds, too_late = over - hand - sim.time();
    double fast = 0;
    const auto sail = [&](Trial& trial, double t, std::optional<Telegraph> order = {}) {
        Vessel& ship = trial.ship;
        if (t >= hand) {
            ship.telegraph = t < hand + way.seconds ? way.first : way.then;
            const bool up = distance(ship.pos() * NM, place) < way.turns;
            ship.helm_mode = HelmMode::autopilot, ship.ordered_course = up ? way.up : way.course;
        }
        if (order) ship.telegraph = *order;
        if (ship.telegraph > Telegraph::STOP && !past(ship, place))
            ship.telegraph = eased(ship.telegraph, headway(ship));
        trial.sail(COARSE);
        const double kn = headway(ship), off = distance(ship.pos() * NM, place);
        if (off < THREE_CABLES)
            fast += std::max({0., kn - 3, -kn - 1.5}) * COARSE;
        else if (off < NM)  // who runs up to it at full speed has nothing left for a mistake
            fast += 0.5 * std::max(0., kn - 7) * COARSE;
    };
    const auto ends
        = [&](dvec2 at, double hdg, double kn, double t) { return drops(sim, place, at, hdg, kn, t) + fast; };

    // He can't stop her before he has carried out what comes first, and her engine rests a while in between.
    const bool stands = way.first == own.telegraph, changes = way.seconds > 0 && way.then != way.first;
    const double last = changes ? hand + way.seconds : stands ? 0 : hand;  // s, when the last order is rung
    double earliest = last + NEXT + hand;
    if (brake != Telegraph::STOP) {
        const bool ahead_last = way.then < Telegraph::STOP && last > 0;
        const bool ahead_first = way.first < Telegraph::STOP && !stands;
        earliest = std::max(earliest,
            ahead_last        ? last + Bell::RESTS
                : ahead_first ? hand + Bell::RESTS
                              : bell.rests(sim, brake));
    }

    constexpr double ASTRAY = NOWHERE + 1000, PAST = 100, ROUGH = 400;  // m
    double best = 1e6, reckoned = 1e6, stop_at = LONGEST;
    bool runs_away = false;  // for good: not while she turns back, nor before he has rung what stops her
    const double before = std::min(0., room(own, place));
    const double ends_at = std::clamp(too_late, 300., LONGEST);  // where the wind sets her later is no help
    Trial trial(sim);
    for (double t = 0; t < ends_at; t += COARSE) {
        sail(trial, t);
        const Vessel& ship = trial.ship;
        const dvec2 at = ship.pos() * NM, ahead = vec_from_course(ship.hdg, 1);
        const double kn = headway(ship);
        if (ship.sog() < SLOW_ENOUGH) best = std::min(best, ends(at, ship.hdg, ship.sog(), t));
        runs_away = t > last && kn > SLOW && ship.telegraph < Telegraph::STOP
            && std::abs(ang_diff(ship.hdg, ship.ordered_course)) < 10 && room(ship, place) < before - PAST;
        if (runs_away) break;
        if (kn < SLOW || t < earliest) continue;
        for (auto [to, then] : {std::pair(&Stops::slow, SLOW_ENOUGH), {&Stops::still, STOPPED}}) {
            const Stop s = stop_from(ship.stw, to);
            const double cost = ends(
                at + s.ahead * ahead + s.aside * right_of(ahead), ship.hdg + s.turned, then, t + s.seconds);
            if (cost < reckoned) reckoned = cost, stop_at = t;
        }
    }
    const dvec2 runs_on = vec_from_course(trial.ship.hdg, stop_from(trial.ship.stw, &Stops::still).ahead);
    best = std::min(
        best, ASTRAY + 6 * distance(trial.ship.pos() * NM + runs_on, place) + runs_away * 10 * NOWHERE);
    if (const double about = std::min(best, reckoned); about > ways.least + ROUGH) return about;
    const auto anew = [](double cost) { return 1.05 * cost + 8; };  // by another order
    fast = 0;
    Trial again(sim);
    for (double t = 0; stop_at < LONGEST && t < LONGEST; t += COARSE) {
        sail(again, t, t < stop_at ? std::nullopt : std::optional(brake));
        const double kn = again.ship.sog();
        if (t < stop_at || kn > SLOW_ENOUGH) continue;
        // To stop her later is an order, too: or she would always be stopped later.
        const double cost = ends(again.ship.pos() * NM, again.ship.hdg, kn, t);
        best = std::min(best, brake == way.then ? cost : anew(cost));
        if (headway(again.ship) < STOPPED) break;
    }
    if (way.first > Telegraph::STOP && own.telegraph <= Telegraph::STOP) return best;  // that can't wait
    constexpr double YOUNG = 60;                                                       // s
    if (!stands) best = anew(best) + 32 * (sim.time() - bell.since < YOUNG);
    return best + (way.course != sim.course_steered()) * (4 + 0.02 * best);
}

// kn that need no engine: the wind takes them off while nobody looks, or the anchor does.
double AnchorPilot::little() const
{
    return 0.3 + loses[size_t(Telegraph::STOP)];
}

// The order astern that stands, or what is to be rung after it: a gentler one in good time, and STOP
Telegraph AnchorPilot::follows(const Simulation& sim) const
{
    Trial trial(sim);
    for (double t = 0; t < bell.pace.seconds; t += Trial::DT) trial.sail();
    const double then = headway(trial.ship);
    return then < little() ? Telegraph::STOP : eased(sim.own().telegraph, then);
}

// What may be ordered now: as before, stopping her, backing first, and coming ahead for good or with a kick
void AnchorPilot::think(const Simulation& sim, const CoursePilot& helm, dvec2 place)
{
    const Vessel& own = sim.own();
    const Telegraph stands = listed = own.telegraph;
    const bool waits = helm.waits(sim);  // then no other course is thought of
    const double heads = waits ? *course : kept(sim), to = course_of(place - own.pos() * NM);
    constexpr Telegraph astern = Telegraph::SLOW_AST;
    // Nobody goes astern fast: the rudder doesn't answer, and the wind takes her bow.
    constexpr double MOST = -1.2, BEGINS = -0.5;  // kn
    const double way_on = headway(own);
    const bool behind = past(own, place);
    std::vector<Way> all;
    if (stands <= Telegraph::STOP || way_on > MOST) {
        if (plan && plan->first == stands)  // as it was meant
            all.push_back(
                {stands, std::max(0., until - sim.time() - bell.pace.seconds), plan->then, plan->course});
        all.push_back({stands, 0, stands, heads});
        if (stands < Telegraph::STOP)
            for (double more : {20., 50., 90.}) all.push_back({stands, more, Telegraph::STOP, heads});
        if (stands > Telegraph::STOP && way_on < 1)
            for (double more : {20., 60., 120., 240.})
                for (Telegraph then : {Telegraph::STOP, Telegraph::DSLOW, Telegraph::SLOW})
                    all.push_back({stands, more, then, heads});
    }
    const bool may_back = bell.may(sim, astern) && way_on > BEGINS;
    if (may_back) {
        Trial trial(sim);
        for (double t = 0; t < bell.pace.seconds; t += Trial::DT) trial.sail();
        const double rung = headway(trial.ship);
        for (Telegraph stop : {brake, Telegraph::HALF_AST}) {
            // It is to stand for as long as he needs for the next one.
            const auto too_much = [&](Telegraph back) {
                const double then = rung - bell.pace.seconds / AWAY * loses[size_t(back)];
                return then < little() || eased(back, then) != back;
            };
            while (!behind && stop > Telegraph::STOP && too_much(stop)) stop = Telegraph(int(stop) - 1);
            if (stop != stands) all.push_back({stop, LONGEST, stop, heads});
        }
    }
    if (may_back && behind && way_on < 1)
        for (double back : {60., 120., 180., 300.}) all.push_back({astern, back, Telegraph::STOP, heads});
    // From one side she comes up to the position aslant, and turns into the wind before she is stopped; by as
    // much farther as going astern will turn her back.
    const double swing = std::clamp(stop_from(way_on, &Stops::still).turned, -25., 25.),
                 up = std::round(norm360(sim.wind_dir - swing));
    if (!waits && std::abs(ang_diff(to, up)) > 15)
        for (Telegraph order : {Telegraph::DSLOW, Telegraph::SLOW})
            for (double turns : {250., 500., 900.})
                if (bell.may(sim, order) && distance(place, own.pos() * NM) > turns)
                    all.push_back({order, 0, order, std::round(to), turns, up});
    std::vector<double> courses{heads};
    for (double turn : {0., -8., 8., -16., 16., -25., 25.})
        if (const double c = std::round(norm360(to + turn));
            !waits && std::abs(ang_diff(c, sim.wind_dir)) <= 40)
            courses.push_back(c);
    if (!waits) courses.push_back(up);
    for (Telegraph order : {Telegraph::STOP, Telegraph::DSLOW, Telegraph::SLOW})
        for (double c : courses) {
            if (!bell.may(sim, order)) {
                all.push_back({Telegraph::STOP, bell.rests(sim, order) - bell.pace.seconds, order, c});
                continue;
            }
            all.push_back({order, 0, order, c});
            if (order == Telegraph::STOP) continue;
            for (double kick : {60., 100., 150.}) all.push_back({order, kick, Telegraph::STOP, c});
            for (double back : {120., 240., 400.})
                if (may_back && behind && way_on < 0.8) all.push_back({astern, back, order, c});
        }
    ways.start(std::move(all));
}

void AnchorPilot::bring(Asks& asks, CoursePilot& helm, dvec2 place)
{
    const Simulation& sim = asks.sim;
    const Vessel& own = sim.own();
    const double now = sim.time();
    if (!course) course = kept(sim), bell.choose(sim, own.telegraph);
    if (now - learnt > 120 || headway(own) > double(stops.size())) {
        const Telegraph known = brake;
        learn_to_stop(sim, place);
        if (brake != known) ways = {};  // they were reckoned with the other
    }
    if (own.telegraph > Telegraph::STOP && own.telegraph == bell.order && !past(own, place))
        if (const Telegraph to = follows(sim); to != own.telegraph) bell.choose(sim, to), ways = {};
    if (own.telegraph != listed) ways = {};
    if (!ways.open() && !bell.waits(sim) && now - looked >= 10) looked = now, think(sim, helm, place);
    // Sailed faster than in real time, she is looked at less often.
    const int at_a_time = int(std::clamp(10 * (now - updated), 3., 20.));
    updated = now;
    if (ways.open())
        if (const auto way = ways.weigh(at_a_time, 0, [&](const Way& w) { return costs(sim, w, place); })) {
            hopes = ways.least, in_time = hopes < NOWHERE || now < over - SPARE;
            plan = way, until = now + bell.pace.seconds + way->seconds;
            if (way->seconds <= 0) plan->first = way->then;  // it is time for that
            bell.choose(sim, plan->first);
            course = way->course;
        }
    helm.head(asks, *course);
    asks.telegraph(*bell.order);
}

// By the time that he lets go: a little way on her, or a few degrees off the wind, may cost less than to come
// there anew, and less than no anchor. But as long as she goes on losing her way there, the anchor waits.
bool AnchorPilot::no_better(const Simulation& sim, dvec2 place) const
{
    constexpr double LITTLE = 10;  // m, for which nobody waits
    Trial trial(sim);
    const Vessel& ship = trial.ship;
    const auto cost = [&] { return drops(sim, place, ship.pos() * NM, ship.hdg, ship.sog(), 0); };
    double t = 0;
    for (; t < bell.pace.seconds; t += Trial::DT) trial.sail();
    const double then = cost();
    if (then >= std::min(hopes, NOWHERE)) return false;
    for (; sim.time() + t < by; t += COARSE) {
        trial.sail(COARSE);
        if (cost() < then - LITTLE) return false;
    }
    return true;
}

// Without the engine, unless she needs it to drop back, or a gale then sets her back too fast for a slow hand
void AnchorPilot::wait(Asks& asks)
{
    constexpr double RUNS_DOWN = 10, LITTLE = 0.8, DROPS_BACK = -0.3;  // s, kn, kn
    struct Drift {
        double most = 0, headway = 0;  // kn over the ground, kn in the end
    };
    const auto drifts = [&](Telegraph to) {
        Trial trial(asks.sim);
        trial.ship.telegraph = to;
        Drift d;
        for (double t = 0; t < bell.pace.seconds + RUNS_DOWN; t += Trial::DT) {
            trial.sail();
            d.most = std::max(d.most, trial.ship.sog());
        }
        d.headway = headway(trial.ship);
        return d;
    };
    const Vessel& own = asks.sim.own();
    const Telegraph stands = own.telegraph;
    const Drift on = drifts(stands);
    // There is no gentler order than DEAD SLOW, and forgotten, even that takes a light ship away.
    const bool too_much = stands == Telegraph::DSLOW_AST && loses[size_t(stands)] > headway(own) + STERNWAY;
    const bool backs_up = stands > Telegraph::STOP && !too_much && on.headway > DROPS_BACK,
               stop = !backs_up && drifts(Telegraph::STOP).most < std::max(LITTLE, on.most);
    bell.choose(asks.sim, stop ? Telegraph::STOP : stands);
    ways = {};
    asks.telegraph(*bell.order);
}

// A touch astern, until the cable lies along the bottom; and one ahead, where the wind would bring her up
// with a jerk that drags the anchor.
void AnchorPilot::lay_out(Asks& asks, bool brought_up)
{
    constexpr double PULLS = 90;  // s that an order needs to show
    const Simulation& sim = asks.sim;
    const Anchor& anchor = sim.gear.anchor;
    const Telegraph stands = sim.own().telegraph;
    Trial trial(sim);
    const double now = -headway(trial.ship);
    for (double t = 0; t < bell.pace.seconds; t += Trial::DT) trial.sail();
    const double then = -headway(trial.ship);

    // The heavier she is for her anchor, the slower: 1.2 kn for a light ship, 0.6 for a laden VLCC.
    const double most = 75 * std::sqrt(1000 * anchor.mass_t / sim.own().model->m);
    const bool more = anchor.short_of(), last = anchor.paid > anchor.target - 4 * Anchor::SHACKLE;
    const bool slack = anchor.tension < 0.05 * anchor.holding,
               taut = !more && anchor.tension > 0.5 * anchor.holding;
    const auto next = [&] {
        if (brought_up) return Telegraph::STOP;
        if (stands < Telegraph::STOP ? then > most / 2 : last && now > most) return Telegraph::DSLOW;
        if (stands <= Telegraph::STOP)
            return then < 0.25 && (more || slack) ? Telegraph::DSLOW_AST : Telegraph::STOP;
        if (then > std::min(most, 0.8)) return Telegraph::STOP;
        if (taut && now > 0.25) return Telegraph::DSLOW_AST;
        const bool weak = more && now < 0.15 && sim.time() - bell.astern > PULLS;
        return weak ? std::min(Telegraph(int(stands) + 1), Telegraph::HALF_AST) : stands;
    };
    if (!bell.order) bell.choose(sim, stands);
    if (const Telegraph to = next(); !bell.waits(sim) && bell.may(sim, to)) bell.choose(sim, to);
    asks.telegraph(*bell.order);
}
