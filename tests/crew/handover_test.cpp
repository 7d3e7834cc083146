#include "scenes/crew/handover_card.h"
#include "sim/ship/vessels.h"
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
