#include "apps/simrun/calls.h"
#include "apps/simrun/json_lines.h"
#include "apps/simrun/orders.h"
#include "apps/simrun/run_lines.h"
#include "apps/simrun/ships.h"
#include "apps/simrun/water.h"

static void put_gear(Line& line, const Gear& gear, double stw)
{
    if (gear.anchor.down) {
        put(line, "cable", gear.anchor.paid, 1);
        put(line, "pull", gear.anchor.tension, 0);
        put(line, "holding", gear.anchor.holding, 0);
        line["dragging"] = gear.anchor.dragging;
    }
    if (gear.tugs.fast)
        line["tugs"] = {
            rounded(gear.tugs.force_of(Tugs::FWD, stw), 0), rounded(gear.tugs.force_of(Tugs::AFT, stw), 0)};
    if (!gear.moorings.fast) return;
    for (const MooringLine& l : gear.moorings.lines)
        line["lines"].push_back(l.parted ? Line() : Line(rounded(l.tension, 0)));
}

static Line row(const Simulation& sim, const Options& o)
{
    const Vessel& own = sim.own();
    Line line;
    put(line, "t", sim.time(), 1);
    put(line, "x", own.pos_x, 6);
    put(line, "y", own.pos_y, 6);
    line["hdg"] = rounded_angle(own.hdg, 2);
    line["cog"] = rounded_angle(own.cog(), 2);
    put(line, "sog", own.sog(), 3);
    put(line, "stw", own.stw, 3);
    put(line, "sway", own.sway, 3);
    put(line, "rot", own.rot, 4);
    put(line, "rudder", own.rudder, 2);
    put(line, "rpm", own.rpm, 1);
    if (!o.depth.empty() || !o.port.empty()) {
        const double depth = sim.env().depth(own.pos());
        put(line, "ukc", depth - own.hull().dA - own.model->squat(std::abs(own.stw), depth), 2);
    }
    if (sim.sea) {
        put(line, "heave", own.motion.heave, 2);
        put(line, "pitch", own.motion.pitch / SimMath::DEG, 2);
        put(line, "roll", own.motion.roll / SimMath::DEG, 2);
    }
    put_gear(line, sim.gear, own.stw);
    return line;
}

static void print_contact(const ContactRecord& c)
{
    Line line;
    put(line, "t", c.t, 1);
    line["contact"] = CONTACT_REASON(c.reason);
    put(line, "kn", c.lat_kn, 3);
    put(line, "onto", c.side_kn, 3);
    print(line);
}

static Vessel place_ship(const Options& o)
{
    const Telegraph order = o.order();
    const ShipChoice s = chosen_ship(o);
    const auto at = o.at.empty() ? std::vector<double>(3)
                                 : numbers(o.at, "--at", {{-1000, 1000}, {-1000, 1000}, {0, 360}});
    Vessel own("OWN", s.model, SimMath::norm360(at[2]), s.model->speed(order), order);
    own.place({at[0], at[1]}, at[2]);
    return own;
}

// Sails her by the orders of a file.
int drive(const Options& o)
{
    Simulation sim(place_ship(o));
    pour(sim, o);
    if (sim.waters
        && sim.own().clearances(sim.env(), sim.own().pos(), sim.own().hdg).least() <= Clearances::LAND)
        throw Refusal("--at: she would lie on land");
    const auto orders = o.orders.empty() ? std::vector<TimedOrder>() : read_orders(o.orders);

    const int64_t end = std::llround(o.seconds.value_or(600) / Simulation::DT);
    const int64_t every = std::max(1ll, std::llround(o.every.value_or(1) / Simulation::DT));
    auto next = orders.begin();
    double reported = -1;
    RunTalk talk;
    for (;; sim.step()) {
        if (const auto& c = sim.own().contact; c && c->t > reported) {
            print_contact(*c);
            reported = c->t;
        }
        talk.print(sim);
        if (sim.steps % every == 0) print(row(sim, o));
        if (sim.steps >= end) return 0;
        for (; next != orders.end() && next->t <= sim.time() + 1e-9; ++next)
            if (const auto why = give(sim, next->order); !why.empty())
                fmt::print(stderr, "simrun: at {} s: {}\n", sim.time(), why);
    }
}
