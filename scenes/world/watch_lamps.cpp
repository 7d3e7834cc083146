#include "scenes/world/watch_lamps.h"
#include "scenes/ships/wheelhouse/art.h"
#include "sim/simulation.h"

using Power = Emergencies::Power;
using Remedy = Emergencies::Remedy;

unsigned watch_lamps(const Simulation& sim)
{
    using namespace WatchLamp;
    const Emergencies& e = sim.emergency;
    const Vessel& own = sim.own();
    Power power = e.power();
    if (power == Power::none) return 0;

    bool steering = e.active() && e.spec.kind == EmergencyKind::steering;
    Remedy remedy = steering ? e.steering.mode : Remedy::none;
    unsigned lit = remedy == Remedy::pump                              ? pump_2
        : steering && e.spec.cause == EmergencyCause::pump && !e.fixed ? overload
                                                                       : pump_1;
    if (remedy == Remedy::nfu)
        lit |= nfu;
    else if (remedy != Remedy::local)
        lit |= own.helm_mode == HelmMode::autopilot ? autopilot : hand;

    if (sim.nav_lights_on()) switch (sim.own_signals()) {
        case NavStatus::underway:
            lit |= masts | sides | stern;
            break;
        case NavStatus::anchored:
            lit |= anchor;
            break;
        case NavStatus::nuc:
            lit |= WatchLamp::nuc | (own.making_way ? sides | stern : 0);
            break;
        default:
            break;
        }
    if (power == Power::main) lit |= bridge_control | (own.failures.engine ? 0 : engine_ready);
    return lit;
}
