#include "sim/ship/vessels.h"
#include "tests/sim/cadet.h"
#include <gtest/gtest.h>

// The missions need ports. In berthing he has to judge by the figures that the card shows.
TEST(Guide, ObeyingIsEnoughInTheMissions)
{
    const HullRecord hull = Vessels::hull(ShipType::bulk, Condition::loaded);
    const auto model = std::make_shared<MMGModel>(hull, hull.kn);
    for (const ScenarioRecord& sc : Scenarios::list()) {
        if (sc.mission == MissionKind::none) continue;
        Conditions conditions;
        if (!sc.port.empty()) conditions.port = load_port(system_folders(), sc.port).port;
        Simulation sim(Vessel("OWN", model, 45, hull.kn));
        ASSERT_EQ(sim.load(sc, conditions), "");
        Cadet cadet(sim, sc);
        const DebriefRecord r = cadet.sail(sc.time_limit + 60);
        EXPECT_GE(r.score, 60) << sc.id << ": " << r.note;
    }
}

// The lighter she is, the longer she keeps what a tug gave her.
TEST(Guide, BringsEveryShipAlongside)
{
    const ScenarioRecord& sc = *std::ranges::find(Scenarios::list(), "m_berth", &ScenarioRecord::id);
    const auto port = load_port(system_folders(), sc.port).port;
    for (ShipType type : {ShipType::bulk, ShipType::tanker, ShipType::container})
        for (Condition condition : {Condition::loaded, Condition::ballast}) {
            Simulation sim(Vessels::own_ship(type, condition));
            ASSERT_EQ(sim.load(sc, {.port = port}), "");
            EXPECT_GE(Cadet(sim, sc).sail(sc.time_limit + 60).score, 75)
                << SHIP_TYPE(type) << " " << CONDITION(condition);
        }
}
