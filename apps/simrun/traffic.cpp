#include "apps/simrun/calls.h"
#include "apps/simrun/json_lines.h"
#include "apps/simrun/ships.h"
#include "base/folders.h"
#include "sim/simulation.h"
#include <glm/geometric.hpp>
#include <limits>

namespace {

// How one ship of the port has fared
struct Tally {
    double sailed = 0;                                         // nm
    double least = std::numeric_limits<double>::infinity();    // m under the keel
    double nearest = std::numeric_limits<double>::infinity();  // nm, to any other ship
    std::string to;
    dvec2 at{0};      // nm, where she was then
    double when = 0;  // s
    bool aground = false, hit = false;
    double off = 0;               // nm from her route, between its ends
    double still = 0, since = 0;  // s, the longest time without way on elsewhere than at her berth
    double avoid = 0;             // degrees off her route, to keep clear
    int turns = 0;                // how often she changed that
};

// nm from the nearest leg; nothing beyond the ends, where she comes and goes.
double off_route(const Vessel& v, const std::vector<dvec2>& route)
{
    double least = std::numeric_limits<double>::infinity();
    bool beyond = false;
    for (size_t i = 1; i < route.size(); ++i) {
        const dvec2 a = route[i - 1], leg = route[i] - a;
        const double along = dot(v.pos() - a, leg) / dot(leg, leg);
        const double off = distance(v.pos(), a + leg * std::clamp(along, 0.0, 1.0));
        if (off >= least) continue;
        least = off;
        beyond = (i == 1 && along < 0) || (i + 1 == route.size() && along > 1);
    }
    return beyond ? 0 : least;
}

bool at_berth(const Vessel& v, const TargetRecord& target)
{
    const auto* craft = std::get_if<CraftPart>(&target.part);
    return craft && craft->mode == HarbourCraftRecord::Mode::pingpong
        && std::min(distance(v.pos(), craft->route.front()), distance(v.pos(), craft->route.back())) < 0.1;
}

bool touches(const Vessel& a, const Vessel& b)
{
    OwnShip own{.pos = a.pos(), .hdg = a.hdg, .length_m = a.length_m, .beam_m = a.beam_m};
    Contact other;
    other.pos = b.pos(), other.hdg = b.hdg, other.length_m = b.length_m, other.beam_m = b.beam_m;
    return CollisionWatch::hulls_overlap(own, other);
}

void look(const Simulation& sim, std::vector<Tally>& tallies)
{
    for (size_t i = 0; i < tallies.size(); ++i) {
        const Vessel& v = sim.ships[i + 1];
        Tally& tally = tallies[i];
        tally.sailed += v.anchored ? 0 : v.sog() / 3600;
        tally.least = std::min(tally.least, sim.env().depth(v.pos()) - v.hull().deepest());
        tally.aground |= v.aground_now;
        if (const RoutePart* part = sim.targets[i].route()) {
            tally.off = std::max(tally.off, off_route(v, part->route));
            if (v.sog() > 0.5 || at_berth(v, sim.targets[i])) tally.since = sim.time();
            tally.still = std::max(tally.still, sim.time() - tally.since);
            tally.turns += part->avoid != tally.avoid;
            tally.avoid = part->avoid;
        }
        for (const Vessel& other : sim.ships) {
            const double range = distance(v.pos(), other.pos());
            if (&other == &v || range >= tally.nearest) continue;
            tally.nearest = range, tally.to = other.id;
            tally.at = v.pos(), tally.when = sim.time();
            tally.hit |= touches(v, other);
        }
    }
}

}

// The ships of a port by themselves, with the own ship held where exercises begin.
int traffic(const Options& o)
{
    const std::string& id = o.words.size() == 1 ? o.words[0] : throw Refusal("traffic takes one port");
    const Loaded loaded = load_port(system_folders(), id);
    if (!loaded.port) throw Refusal(loaded.why);
    ScenarioRecord free;
    free.id = "port_" + id, free.port = id, free.kind = ScenarioKind::port;
    const ShipChoice ship = chosen_ship(o);
    Simulation sim(Vessel("OWN", ship.model, 0, 0, Telegraph::STOP));
    Conditions conditions{.bf = int(o.bf.value_or(3)), .port = loaded.port};
    if (!o.tod.empty()) conditions.tod = word(TIME_OF_DAY, o.tod, "--tod");
    if (const auto why = sim.load(free, conditions); !why.empty()) throw Refusal(why);
    sim.own().anchored = true;
    sim.own().stw = 0;
    sim.own().update_velocity({});

    std::vector<Tally> tallies(sim.targets.size());
    const int64_t end = std::llround(o.seconds.value_or(7200) / Simulation::DT);
    while (sim.steps < end) {
        sim.step();
        if (sim.steps % 10 == 0) look(sim, tallies);
    }
    for (size_t i = 0; i < tallies.size(); ++i) {
        const Vessel& v = sim.ships[i + 1];
        const Tally& t = tallies[i];
        Line line
            = {{"id", v.id}, {"type", SHIP_TYPE(v.ship_type)}, {"role", TRAFFIC_ROLE(sim.targets[i].role())}};
        put(line, "sailed", t.sailed, 2);
        put(line, "least", t.least, 1);
        line["nearest"] = {{"id", t.to}, {"nm", rounded(t.nearest, 3)},
            {"at_m", {std::round(t.at.x * SimMath::NM), std::round(t.at.y * SimMath::NM)}},
            {"s", std::round(t.when)}};
        put(line, "off", t.off, 2);
        put(line, "still", t.still, 0);
        line["turns"] = t.turns;
        line["aground"] = t.aground;
        line["hit"] = t.hit;
        print(line);
    }
    return 0;
}
