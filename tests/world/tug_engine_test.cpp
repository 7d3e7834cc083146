#include "base/sim_math.h"
#include "scenes/world/tug_engine.h"
#include <glm/geometric.hpp>
#include <gtest/gtest.h>

using glm::dvec3;

TEST(TugEngine, WashEndsAtTheHull)
{
    const HullForm hull = HullForm::bulker(225, 32, 19, 13);
    const std::tuple<dvec3, dvec3, double> cases[] = {
        {{40, 0, 0}, {-1, 0, 0}, 24},      // square to her side, amidships
        {{-40, 0, 0}, {1, 0, 0}, 24},      // the other side
        {{40, 0, 0}, {1, 0, 0}, 160},      // away from her
        {{40, 0, 0}, {0, 0, 1}, 160},      // along her
        {{40, 0, -140}, {-1, 0, 0}, 160},  // across, before her bow
    };
    for (const Pose& ship : {Pose{}, Pose{turn_y(0.7), {300, 0, -80}}})
        for (auto [from, along, run] : cases)
            EXPECT_NEAR(free_run(hull, ship, ship * from, ship.basis * along), run, 0.3)
                << from.x << ' ' << along.x;
}

// What she has thrown one way is spent before she throws the other way.
TEST(TugEngine, WashComesAndFades)
{
    const HullForm hull = HullForm::bulker(225, 32, 19, 13);
    Mixer mixer;
    TugEngine engine(mixer);
    auto work = [&](double thrust, double seconds) {
        for (double t = 0; t < seconds; t += 0.1)  // she lies to starboard, her bow toward the ship
            engine.drive({.tug = {turn_y(SimMath::PI / 2), {40, 0, 0}}, .thrust = thrust}, hull, {}, 0.1);
        return engine.jet;
    };
    const WaterJet push = work(1, 8);
    EXPECT_GT(push.power, 0.9);
    EXPECT_GT(push.along.x, 0.99);
    EXPECT_EQ(push.free, WaterJet::REACH);
    const WaterJet still = work(-1, 2);
    EXPECT_GT(still.along.x, 0.99);
    EXPECT_LT(still.power, push.power);
    const WaterJet pull = work(-1, 30);
    EXPECT_LT(pull.along.x, -0.99);
    EXPECT_LT(pull.free, 40);
    for (int i = 0; i < 300; ++i) engine.idle(0.1);
    EXPECT_EQ(engine.jet.power, 0);
}
