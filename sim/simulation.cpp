#include "sim/simulation.h"
#include "sim/ship_motion.h"

Simulation::Simulation(Vessel own)
{
    ships.push_back(std::move(own));
}

SimEnv Simulation::env() const
{
    return {.time = time(),
        .wind_speed = wind_speed,
        .wind_dir = wind_dir,
        .waters = waters.get(),
        .others = ships};
}

namespace {

struct CarryOut {
    Simulation& sim;
    std::string& refused;
    Vessel& own = sim.own();

    void operator()(const TelegraphOrder& o) const { own.telegraph = o.to; }
    void operator()(const CancelProgramme&) const { own.engine.cancel_programme(own.telegraph); }
    void operator()(const RudderOrder& o) const
    {
        own.helm_mode = HelmMode::hand;
        own.ordered_rudder = o.degrees;
    }
    void operator()(const CourseOrder& o) const
    {
        own.helm_mode = HelmMode::autopilot;
        own.ordered_course = SimMath::norm360(o.degrees);
    }
    void operator()(const FailureOrder& o) const
    {
        own.failures.steering = o.steering;
        own.failures.engine = o.engine;
    }
    void operator()(const PowerCap& o) const { own.engine.max_frac = o.frac; }
    void operator()(const TrialOrder& o) const
    {
        refused = ShellTrials::refusal(o.kind, own);
        if (refused.empty()) sim.trials.start(o.kind, own, sim.time());
    }
    void operator()(const TugsOrder& o) const
    {
        if (!o.side)
            sim.gear.tugs.let_go();
        else if (!sim.gear.tugs_make_fast(own, sim.env(), o.side))
            refused = "Tugs work in a port, under 8 kn and without lines ashore.";
    }
    void operator()(const TugOrder& o) const
    {
        if (!sim.gear.tugs.fast) refused = "The tugs aren't fast.";
        sim.gear.tugs.set_order(o.tug, o.power);
    }
    void operator()(const LinesOrder& o) const
    {
        if (!o.fast)
            sim.gear.moorings.let_go();
        else if (!sim.gear.moor_make_fast(own, sim.env()))
            refused = "Lines can be made fast only when she lies stopped alongside a berth.";
    }
    void operator()(const WinchOrder& o) const { sim.gear.moorings.set_winch(o.station, o.winch); }
    void operator()(const AnchorOrder& o) const
    {
        sim.gear.let_go_anchor(own, sim.env(), o.shackles, o.side);
    }
    void operator()(const HeaveAnchor&) const { sim.gear.anchor.heave_up(); }
};

}

std::string Simulation::order(const Order& o)
{
    std::string refused;
    std::visit(CarryOut{*this, refused}, o);
    return refused;
}

void Simulation::step()
{
    ++steps;
    const SimEnv now = env();
    if (sea)
        for (Vessel& ship : ships) ShipMotion::step(ship, *sea, now, DT);
    own().clear_forces();
    gear.step(own(), now, DT);
    for (Vessel& ship : ships)
        if (!ship.anchored) ship.step(now, DT);
    trials.update(own(), time());
}
