#include "scenes/world/bow_spray.h"
#include "sim/ship/vessels.h"
#include <gtest/gtest.h>

using namespace SimMath;

// However quick the frames are.
TEST(BowSpray, FliesToLeewardAndFallsBack)
{
    const HullForm hull = HullForm::bulker(225, 32.3, 19, 13);
    for (double from : {50., 310.})
        for (double rate : {6., 60.}) {
            Simulation sim(Vessels::own_ship(ShipType::bulk, Condition::loaded));
            sim.own().place({}, 0);
            sim.sea = WaveField(40, from), sim.wind_speed = 40, sim.wind_dir = from;
            sim.bow.burst = {1, 0.7, 0.8, 9, 18};
            Node root;
            BowSpray spray(root);
            double off = 0, most = 0;
            int seen = 0;
            for (double t = 0; t < 5; t += 1 / rate, sim.bow.burst.left -= 1 / rate) {
                spray.update(sim, hull, {}, t, 1 / rate);
                if (t < 1.2 || !spray.any()) continue;
                const Instances& water = *spray.node.instances;
                for (int i = 0; i < water.drawn; ++i, ++seen) {
                    const glm::dvec3 at
                        = glm::dvec3(water.list[size_t(i)].transform[3]) + spray.node.pose.position;
                    off += at.x, most = std::max(most, at.y);
                }
            }
            ASSERT_GT(seen, 20) << from << "° at " << rate;
            EXPECT_LT(off / seen * (from < 180 ? 1 : -1), -3) << from << "° at " << rate;
            EXPECT_GT(most, 6);
            EXPECT_FALSE(spray.any()) << from << "° at " << rate;
        }
}
