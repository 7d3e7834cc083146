#include "tests/sim/sailing.h"
#include <gtest/gtest.h>

TEST(Simulation, AdvancesInWholeSteps)
{
    const struct {
        double frame, speed;
        int frames;
        int64_t steps;
        double left;
    } cases[] = {
        {1, 1, 1, 2, 0.05},  // a hitch counts a quarter of a second
        {1, 8, 1, 20, 0},
        {1 / 60.0, 1, 60, 10, 0},
        {1 / 60.0, 8, 1, 1, 8 / 60.0 - 0.1},
    };
    for (const auto& c : cases) {
        Simulation sim = under_way(ShipType::bulk);
        sim.speed = c.speed;
        for (int i = 0; i < c.frames; ++i) sim.advance(c.frame);
        EXPECT_EQ(sim.steps, c.steps);
        EXPECT_NEAR(sim.left, c.left, 1e-6);
    }
}

// Drawn between two steps she is where she will have been.
TEST(Simulation, MomentLiesBetweenTheSteps)
{
    Simulation sim = under_way(ShipType::bulk);
    sim.order(RudderOrder{35});
    sail(sim, 60);
    Moment before, after;
    sim.left = 0.1;
    sim.moment(before);
    sim.left = 0;
    sim.step();
    sim.moment(after);
    EXPECT_NEAR(before.time, after.time, 1e-9);
    EXPECT_NEAR(before.ships[0].pos.y, after.ships[0].pos.y, 1e-6);
    EXPECT_NEAR(before.ships[0].hdg, after.ships[0].hdg, 1e-3);
}

TEST(Simulation, StandsStillForEachReason)
{
    Simulation sim = under_way(ShipType::bulk);
    sim.paused.set(Pause::menu);
    sim.paused.set(Pause::handover);
    sim.paused.set(Pause::menu, false);
    sim.advance(0.2);
    EXPECT_EQ(sim.steps, 0);
    sim.paused.set(Pause::handover, false);
    sim.advance(0.2);
    EXPECT_EQ(sim.steps, 2);
}

TEST(Simulation, StopsAtACollision)
{
    Simulation sim = under_way(ShipType::bulk);
    ASSERT_EQ(sim.load(Scenarios::at(0)), "");
    int heard = 0;
    const auto listening = sim.collided.connect([&](const Contact& c) { heard += c.id == sim.ships[1].id; });
    sim.speed = 8;
    sim.ships[1].place(sim.own().pos() + SimMath::vec_from_course(sim.own().hdg, 0.08), sim.own().hdg + 90);
    sim.ships[1].stw = 0;
    for (int i = 0; i < 100; ++i) sim.advance(0.25);
    EXPECT_EQ(heard, 1);
    EXPECT_TRUE(sim.paused.has(Pause::collision));
    EXPECT_EQ(sim.watch.touching.size(), 1u);

    ASSERT_EQ(sim.load(Scenarios::at(0)), "");  // and listens on in the next run
    EXPECT_FALSE(sim.paused);
    EXPECT_TRUE(sim.watch.touching.empty());
}

// Nothing of an earlier run is left over.
TEST(Simulation, LoadedAgainItRunsAsBefore)
{
    const auto sail_on = [](Simulation& sim, int index) {
        EXPECT_EQ(sim.load(Scenarios::at(index)), "");
        sim.order(RudderOrder{10});
        sail(sim, 300);
        std::vector<dvec2> where;
        for (const Vessel& v : sim.ships) where.push_back(v.pos());
        return where;
    };
    Simulation sim = under_way(ShipType::bulk), fresh = under_way(ShipType::bulk);
    sail_on(sim, 4);
    sim.order(FailureOrder{true, true});
    sim.order(AnchorOrder{1, 5});
    sail(sim, 60);
    EXPECT_EQ(sail_on(sim, 1), sail_on(fresh, 1));
}
