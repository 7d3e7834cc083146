#include "apps/simrun/calls.h"
#include "apps/simrun/json_lines.h"
#include "apps/simrun/ships.h"
#include "apps/simrun/water.h"
#include "base/random.h"
#include "sim/port/bridges.h"
#include "sim/ship/placing.h"
#include "sim/traffic/traffic.h"
#include "sim/traffic/way.h"
#include <glm/geometric.hpp>
#include <set>
#include <utility>

using namespace SimMath;

namespace {

// What a port's ships have come to
struct Count {
    int hits = 0, aground = 0;
    int piers = 0;      // of bridges, run into
    int changes = 0;    // of the side on which somebody passes the own ship, more than one on her way
    int ends = 0;       // of routes, reached
    double sailed = 0;  // nm

    void operator+=(const Count& o)
    {
        hits += o.hits, aground += o.aground, piers += o.piers;
        changes += o.changes, ends += o.ends, sailed += o.sailed;
    }
};

// What is remembered of a ship on a route
struct Track {
    dvec2 vel{};      // kn, without the swinging of a seaway
    double side = 0;  // nm at which she will pass the own ship; negative: leaves her to port
    int changes = 0;
    size_t wp = 0;
    int dir = 1;
    double since = 0;  // s, when she turned towards that point
    bool aground = false;
    dvec2 at{};  // nm, a second ago
};

// Some hours of a port's traffic, in weather drawn by chance. The own ship drifts or lies at anchor where
// others want to pass, or sails a route as they do.
struct Run {
    Simulation sim;
    Random random;
    Line about;  // how to find this run again
    Count count;
    std::vector<Track> tracks;
    std::set<std::pair<size_t, size_t>> touched;
    std::optional<RoutePart> sails;
    std::vector<PortBridge::BridgeSpan> spans;

    Run(const std::shared_ptr<const PortWorld>& port, const ShipChoice& ship, int seed, const Options& o)
        : sim(Vessel("OWN", ship.model, 0, 0, Telegraph::STOP))
        , random(uint64_t(seed))
    {
        ScenarioRecord free;
        free.id = "port_" + port->id, free.port = port->id, free.kind = ScenarioKind::port;
        const int drawn = random.range(3, 8), bf = int(o.bf.value_or(drawn));
        const auto tod = TimeOfDay(random.range(0, 2));
        const Conditions weather{.tod = tod, .bf = bf, .wind_rel = random.real(0, 360), .port = port};
        if (const auto why = sim.load(free, weather); !why.empty()) throw Refusal(why);
        tracks.resize(sim.targets.size());
        spans = PortBridge::list(port->data);
        if (random.real() > 0.25 || !set_sailing()) lie();
        const bool fog = random.real() < 0.3;
        if (fog) sim.order(WeatherOrder{WeatherKind::fog});
        const Vessel& v = sim.own();
        about = {{"port", port->id}, {"seed", seed}, {"ship", ship.ship},
            {"condition", CONDITION(ship.condition)}, {"bf", bf}, {"tod", TIME_OF_DAY(tod)}, {"fog", fog},
            {"own",
                sails            ? "sails"
                    : v.anchored ? "held"
                                 : "drifts"},
            {"at_m", {std::round(v.pos_x * NM), std::round(v.pos_y * NM)}}};
    }

    const RoutePart* any_route() { return sim.targets[random.u32() % sim.targets.size()].route(); }

    bool deep(dvec2 at) const { return sim.env().depth(at) > sim.own().hull().dA + 2; }

    // Nobody is so near that she couldn't keep clear.
    bool set_down(dvec2 at, double hdg, double room)
    {
        Vessel& own = sim.own();
        const dvec2 bow = vec_from_course(hdg, own.length_m / 2 / NM);
        for (double f = -1.2; f < 1.3; f += 0.2)
            if (!deep(at + bow * f)) return false;
        for (const Vessel& v : std::span(sim.ships).subspan(1))
            if (distance(v.pos(), at) < (v.anchored ? 0.15 + (v.length_m + own.length_m) / 2 / NM : room))
                return false;
        stop_at_once(own);
        own.place(at, hdg), own.ordered_course = hdg;
        return true;
    }

    // On a point of somebody's route or beside it, now and then between two.
    void lie()
    {
        for (int tries = 0; tries < 10000; ++tries) {
            const RoutePart* r = any_route();
            if (!r) continue;
            const auto i = size_t(random.range(1, int(r->route.size()) - 1));
            const double back = std::max(0.0, random.real(-4, 1));
            const dvec2 beside = vec_from_course(random.real(0, 360), random.real(0, 0.4));
            const dvec2 at = r->route[i] + (r->route[i - 1] - r->route[i]) * back + beside;
            if (!set_down(at, random.real(0, 360), 0.8)) continue;
            sim.own().anchored = random.real() < 0.5;
            return;
        }
        throw Refusal("there is no room for the own ship");
    }

    bool set_sailing()
    {
        for (int tries = 0; tries < 100; ++tries) {
            const RoutePart* r = any_route();
            if (!r || r->mode) continue;
            bool afloat = true;
            for (size_t i = 1; i < r->route.size(); ++i)
                for (double f = 0; f < 1; f += 0.01)
                    afloat = afloat && deep(r->route[i - 1] + (r->route[i] - r->route[i - 1]) * f);
            const dvec2 leg = r->route[1] - r->route[0];
            if (!afloat || !set_down(r->route[0] + leg * random.real(0, 0.8), course_of(leg), 1.5)) continue;
            sails = RoutePart{.route = r->route};
            return true;
        }
        return false;
    }

    void steer()
    {
        Vessel& own = sim.own();
        if (sails->reached(own.pos(), 0.3)) {
            if (!sails->next()) sails->dir = -sails->dir;
            sails->wp = *sails->next();
        }
        const double wanted = Traffic::course_to_steer(own, course_of(sails->aim(own) - own.pos()));
        if (sails->avoid != 0) sails->avoid = ang_diff(wanted, own.ordered_course);
        const SimEnv env = sim.env();
        const WayFinder see{sim.ships, sim.targets, env, sim.port()};
        const Way way = see.find_way(own, *sails, wanted);
        sails->avoid = way.off, sails->room = way.room, sails->free = way.free;
        own.ordered_course = norm360(wanted + way.off);
        own.telegraph = way.slower.value_or(Telegraph::NAV);
    }

    void found(const char* what, const std::string& who, const std::string& whom = "")
    {
        Line line = about;
        line["s"] = std::round(sim.time()), line["found"] = what, line["who"] = who;
        if (!whom.empty()) line["whom"] = whom;
        print(line);
    }

    // Barges included. Who drifts onto a ship that lies made fast has hit her, not she him.
    void look_at_hulls()
    {
        Contacts all = sim.watch.now.others;
        const OwnShip& own = sim.watch.now.own;
        all.push_back({.id = "OWN",
            .pos = own.pos,
            .vel = own.vel,
            .hdg = own.hdg,
            .length_m = own.length_m,
            .beam_m = own.beam_m,
            .anchored = sim.own().anchored});
        for (size_t i = 0; i < all.size(); ++i)
            for (size_t j = i + 1; j < all.size(); ++j) {
                const Contact &a = all[i], &b = all[j];
                if (distance(a.pos, b.pos) > (a.length_m + b.length_m) / NM || (a.anchored && b.anchored))
                    continue;
                const OwnShip hull{.pos = a.pos, .hdg = a.hdg, .length_m = a.length_m, .beam_m = a.beam_m};
                if (!CollisionWatch::hulls_overlap(hull, b) || !touched.insert({i, j}).second) continue;
                const bool drifted = b.id == "OWN" && a.anchored && !sails;
                found(drifted ? "drifted onto" : "hit", drifted ? b.id : a.id, drifted ? a.id : b.id);
                count.hits += !drifted;
            }
    }

    void look_at_route(const Vessel& v, const RoutePart& r, Track& t)
    {
        count.sailed += v.anchored ? 0 : v.sog() / 3600;
        const bool there = distance(v.pos(), r.route[r.from()]) < 0.1;  // or she has given it up
        count.ends += r.dir != t.dir ? there : r.wp < t.wp && r.dir > 0;
        if (r.dir != t.dir || r.wp != t.wp) t.side = 0, t.changes = 0, t.since = sim.time();
        t.dir = r.dir, t.wp = r.wp;

        t.vel += (v.vel() - t.vel) / 60.;
        const dvec2 to = sim.own().pos() - v.pos();
        const double kn = length(t.vel), range = length(to);
        const bool steady = kn > 1 && sim.time() > t.since + 180;
        if (sails || range > 1.5 || !steady || dot(to, t.vel) < 0.4 * range * kn) return;
        const double side = (to.x * t.vel.y - to.y * t.vel.x) / kn;
        if (std::abs(side) < 0.15) return;
        t.changes += side * t.side < 0, t.side = side;
        if (t.changes != 2) return;
        t.changes = 3, ++count.changes;
        found("changes her side", v.id);
    }

    // Whoever passes a bridge does so between the piers of its span.
    void look_at_bridges(const Vessel& v, Track& t)
    {
        const dvec2 from = std::exchange(t.at, v.pos());
        if (from == dvec2{} || distance(from, t.at) > 0.1) return;
        for (const auto& span : spans) {
            const auto there = PortBridge::crossing(span, from * NM, t.at * NM);
            if (!there || std::abs(there->s) < span.span_w / 2 - v.beam_m / 2) continue;
            found("hits a pier", v.id, span.name), ++count.piers;
        }
    }

    void go(double seconds)
    {
        while (sim.time() < seconds && sim.watch.touching.empty()) {
            if (sails && sim.steps % 10 == 0) steer();
            sim.step();
            if (sim.steps % 10) continue;
            look_at_hulls();
            for (size_t i = 0; i < tracks.size(); ++i) {
                const Vessel& v = sim.ships[i + 1];
                look_at_bridges(v, tracks[i]);
                if (v.aground_now && !tracks[i].aground) found("aground", v.id), ++count.aground;
                tracks[i].aground |= v.aground_now;
                if (const RoutePart* r = sim.targets[i].route()) look_at_route(v, *r, tracks[i]);
            }
        }
    }
};

}

// What goes wrong among a port's ships when the trainee is in their way: a line for each case, then the
// count.
int sweep(const Options& o)
{
    if (o.words.size() < 2) throw Refusal("sweep takes a port and a seed for each run");
    const auto port = named_port(o.words[0]);
    const auto ships = chosen_ships(o);
    Count all;
    for (size_t i = 1; i < o.words.size(); ++i) {
        const int seed = int(number(o.words[i], "seed", {0, 1e6}));
        Run run(port, ships[size_t(seed) % ships.size()], seed, o);
        run.go(o.seconds.value_or(10800));
        all += run.count;
    }
    print({{"port", port->id}, {"runs", o.words.size() - 1}, {"hits", all.hits}, {"aground", all.aground},
        {"piers", all.piers}, {"changes", all.changes}, {"ends", all.ends},
        {"sailed", std::round(all.sailed)}});
    return 0;
}
