#include "scenes/ships/wheelhouse/art.h"
#include "scenes/world/watch_lamps.h"
#include "tests/sim/sailing.h"
#include <gtest/gtest.h>

using namespace WatchLamp;

// By night, as a blackout takes her lamps and gives them back.
TEST(WatchLamps, TellWhatTheShipDoes)
{
    Simulation sim = under_way(ShipType::bulk);
    size_t blackout = 0;
    while (Scenarios::at(blackout).id != "e_blackout") ++blackout;
    ASSERT_EQ(sim.load(Scenarios::at(blackout)), "");
    sim.tod = TimeOfDay::night;
    constexpr unsigned RUNNING = masts | sides | stern, ENGINE = bridge_control | engine_ready;

    sim.own().helm_mode = HelmMode::autopilot;
    EXPECT_EQ(watch_lamps(sim), autopilot | pump_1 | RUNNING | ENGINE);
    sim.own().helm_mode = HelmMode::hand;
    EXPECT_EQ(watch_lamps(sim), hand | pump_1 | RUNNING | ENGINE);
    sail(sim, 125);
    EXPECT_EQ(watch_lamps(sim), 0u);
    sail(sim, 50);  // on the emergency generator
    EXPECT_EQ(watch_lamps(sim), hand | pump_1 | RUNNING);
}
