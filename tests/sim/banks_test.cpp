#include "sim/sea/basin.h"
#include "tests/sim/sailing.h"
#include <gtest/gtest.h>

using SimMath::NM;

constexpr double B = 32, H = 17;

// 120 m wide at the bottom, 17 m deep
static std::shared_ptr<Basin> canal()
{
    auto basin = std::make_shared<Basin>();
    basin->profile = {{-150, 3}, {-60, 17}, {60, 17}, {150, 3}};
    basin->dredge();
    return basin;
}

TEST(Banks, PullByPlaceAndHeading)
{
    const auto water = canal();
    const auto at = [&](double x, double hdg, double y = 0) {
        return water->banks({x / NM, y / NM}, hdg, B, H);
    };

    const BankPull axis = at(0, 0), right = at(25, 0), turned = at(25, 180);
    EXPECT_NEAR(axis.starboard, axis.port, 1e-6);
    EXPECT_EQ(axis.weight, 1);
    EXPECT_GT(right.starboard, 2 * right.port);
    EXPECT_NEAR(turned.port, right.starboard, 1e-6);
    EXPECT_NEAR(turned.starboard, right.port, 1e-6);

    EXPECT_NEAR(at(0, 45).weight, 0.5, 1e-9);
    EXPECT_EQ(at(0, 90).weight, 0);             // across it
    EXPECT_NEAR(at(360, 0).weight, 0.5, 1e-9);  // half_w 160, then 100 whole and 200 fading
    EXPECT_EQ(at(461, 0).weight, 0);
    EXPECT_EQ(at(0, 0, 21 * NM).weight, 0);  // beyond its end
}

// However close, the pull stays finite; a solid bank counts as if it went on for ever.
TEST(Banks, SolidWall)
{
    const std::vector<dvec2> line = {{0, -1000}, {0, 0}, {700, 700}};
    const ChannelBanks banks(line, 60, [](dvec2 nm) { return nm.x * NM < 45 ? 20.0 : 0.0; });
    EXPECT_NEAR(banks.bank_f({40 / NM, -500 / NM}, 0, B, 20).starboard, 44.4, 0.1);
    EXPECT_NEAR(banks.bank_f({0, -500 / NM}, 0, B, 20).starboard, SimMath::square(B / (45 - B / 2)), 1e-3);
    EXPECT_EQ(banks.bank_f({0, -500 / NM}, 0, B, 20).port, 0);
}

// Off the axis with the rudder amidships her bow leaves the near bank, and she ends on the other side.
TEST(Banks, ShearsAcrossACanal)
{
    const struct {
        double off;
        bool autopilot, aground;
    } cases[] = {{25, false, true}, {25, true, false}, {40, true, true}};
    for (const auto& c : cases) {
        Simulation sim = under_way(ShipType::bulk, Condition::loaded, Telegraph::SLOW);
        sim.waters = canal();
        sim.own().place({c.off / NM, 0}, 0);
        if (!c.autopilot) sim.order(RudderOrder{0});
        double least = 0;
        while (!sim.own().contact && sim.time() < 1800) {
            sim.step();
            least = std::min(least, SimMath::ang_diff(0, sim.own().hdg));
        }
        EXPECT_EQ(bool(sim.own().contact), c.aground) << c.off;
        EXPECT_TRUE(c.autopilot || least < -3) << least;
    }
}
