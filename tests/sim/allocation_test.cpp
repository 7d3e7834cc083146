#ifndef __SANITIZE_ADDRESS__  // which brings its own allocator
#include "sim/sea/basin.h"
#include "tests/engine/allocations.h"
#include "tests/sim/sailing.h"
#include <gtest/gtest.h>

TEST(Simulation, AStepWithSixtyShipsAllocatesNothing)
{
    Simulation sim = under_way(ShipType::bulk);
    const auto model = sim.own().model;
    for (int i = 1; i < 60; ++i) {
        Vessel other("P" + std::to_string(i), model, 30 * i % 360, 12);
        other.pos_x = i % 8 * 0.4, other.pos_y = i / 8 * 0.4;
        sim.ships.push_back(other);
    }
    auto basin = std::make_shared<Basin>();
    basin->profile = {{0, 18}};
    sim.waters = basin;
    sim.wind_speed = 20;
    sail(sim, 2);
    const long before = allocations();
    sail(sim, 30);
    EXPECT_EQ(allocations(), before);
}

// While nobody speaks, only the recorder takes a row every ten seconds.
TEST(Simulation, AnExerciseHardlyAllocates)
{
    Simulation sim = under_way(ShipType::bulk);
    ASSERT_EQ(sim.load(Scenarios::at(0)), "");
    sim.watch.arpa.auto_acq = true;
    Moment moment;
    sail(sim, 120);
    sim.moment(moment);
    const long before = allocations();
    for (int i = 0; i < 600; ++i) sim.step(), sim.moment(moment);
    EXPECT_LE(allocations() - before, 12);
}
#endif
