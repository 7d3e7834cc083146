#include "scenes/crew/handover_card.h"
#include "tests/sim/sailing.h"
#include <gtest/gtest.h>

// Whoever lies at anchor within sight is in sight, even where the lookout won't report her.
TEST(Handover, CountsTheShipsAtAnchor)
{
    const HullRecord hull = Vessels::hull(ShipType::bulk);
    Simulation sim(Vessel("OWN", std::make_shared<MMGModel>(hull, hull.kn), 0, hull.kn));
    sim.step();
    for (double nm : {4, 5, 30}) {
        Contact c;
        c.pos = {0, nm}, c.length_m = 200, c.status = NavStatus::anchored, c.anchored = true;
        sim.watch.now.others.push_back(c);
    }
    EXPECT_EQ(handover(sim, "").rows[2].second, "2 in sight, 2 on radar · nearest right ahead, 4.0 nm");
}

// Who takes over in a gale is told that it is one of those in which he has to call.
TEST(Handover, OrdersThatHoldAlready)
{
    for (int bf : {6, 7}) {
        Simulation sim = under_way(ShipType::bulk);
        ASSERT_EQ(sim.load(Scenarios::of(Encounter::headon), {.bf = bf}), "");
        EXPECT_EQ(handover(sim, "").orders[2].ends_with("call me at once"), bf == 7);
    }
}

// The faster she is, the sooner the others are near: a container ship meets one of them within 12 minutes.
TEST(Handover, TellsWhoComesCloseAlready)
{
    for (const ShipType type : {ShipType::bulk, ShipType::container}) {
        Simulation sim = under_way(type);
        ASSERT_EQ(sim.load(Scenarios::of(Encounter::traffic)), "");
        EXPECT_EQ(handover(sim, "").orders[0].ends_with("call me at once"), type == ShipType::container);
    }
}
