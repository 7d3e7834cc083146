#include "sim/ship/vessels.h"
#include "sim/simulation.h"

#include <gtest/gtest.h>

using namespace SimMath;

// The heaviest water of each quarter of a minute, seen against the bulwark as it is drawn.
struct Seen {
    int over = 0, counted = 0;
};

static Seen half_an_hour(ShipType type, Condition condition, double wind)
{
    Simulation sim(Vessels::own_ship(type, condition));
    sim.own().place({}, 0);
    sim.sea = WaveField(wind, 0), sim.wind_speed = wind, sim.wind_dir = 0;
    const HullRecord& h = sim.own().hull();
    Seen seen;
    double quiet = 0;
    for (int i = 0; i < 18000; ++i, quiet -= 0.1) {
        sim.step();
        const Vessel& own = sim.own();
        const double fwd = 0.47 * h.L;
        const double bulwark = h.bulwark - h.d_load + h.rise + own.motion.heave
            + fwd * std::sin(own.motion.pitch + h.trim_angle());
        const dvec2 stem = own.pos() * NM + vec_from_course(own.hdg, fwd);
        if (sim.sea->height(stem.x, -stem.y, sim.time()) > bulwark && quiet <= 0) seen.over++, quiet = 12;
    }
    seen.counted = sim.bow.greens;
    return seen;
}

TEST(BowSea, GreenWaterIsWhatPassesHerBulwark)
{
    for (ShipType type : {ShipType::bulk, ShipType::tanker, ShipType::container}) {
        const Seen loaded = half_an_hour(type, Condition::loaded, 45),
                   light = half_an_hour(type, Condition::ballast, 45);
        EXPECT_EQ(loaded.counted, loaded.over) << int(type);
        EXPECT_EQ(light.counted, light.over) << int(type);
        EXPECT_LT(light.counted, std::max(loaded.counted, 1)) << int(type);
    }
    EXPECT_GT(half_an_hour(ShipType::bulk, Condition::loaded, 45).counted, 2);
}

TEST(BowSea, SprayNeedsWindAndWaterOnTheBow)
{
    auto bursts = [](double wind, double from) {
        Simulation sim(Vessels::own_ship(ShipType::bulk, Condition::loaded));
        sim.own().place({}, 0);
        sim.sea = WaveField(wind, from), sim.wind_speed = wind, sim.wind_dir = from;
        for (int i = 0; i < 6000; ++i) sim.step();
        return sim.bow;
    };
    EXPECT_EQ(bursts(15, 0).burst.count, 0);
    EXPECT_EQ(bursts(33, 180).burst.count, 0);
    const BowSea gale = bursts(36, 20), fresh = bursts(28, 20);
    EXPECT_GT(fresh.burst.count, 5);
    EXPECT_EQ(fresh.over, 0);  // none as far as the windows below force 8
    EXPECT_GT(gale.over, 0);
}
