#include "sim/sea/beaufort.h"
#include "tests/sim/sailing.h"
#include <gtest/gtest.h>

TEST(Beaufort, ByBeaufortNumber)
{
    const struct {
        int bf;
        double kn, swell, period, streaks;
    } rows[] = {
        {-1, 0, 0.6, 10.5, 0},
        {5, 17, 0.6, 10.5, 0},
        {7, 28, 1.4, 11.2, 5 / 18.0},
        {9, 41, 2.6, 12.25, 1},
        {12, 41, 2.6, 12.25, 1},
    };
    for (const auto& r : rows) {
        const Swell swell = Beaufort::swell_for(Beaufort::wind_kn(r.bf));
        EXPECT_EQ(Beaufort::wind_kn(r.bf), r.kn);
        EXPECT_NEAR(swell.height, r.swell, 1e-9);
        EXPECT_NEAR(swell.period, r.period, 1e-9);
        EXPECT_NEAR(Beaufort::foam_streaks(r.bf), r.streaks, 1e-9);
    }
    EXPECT_EQ(Beaufort::sea_text(7), "Bf 7 · 28 kn · Near gale");
    EXPECT_EQ(Beaufort::swell_of(3).period, 13);
    EXPECT_EQ(Beaufort::swell_of(8).period, 16);
}

TEST(Simulation, RadarsStartWideEnough)
{
    Simulation sim = under_way(ShipType::bulk);
    for (auto [range, idx] : {std::pair{10.8, 4}, {11.0, 5}}) {
        ASSERT_EQ(sim.load(Scenarios::at(0)), "");
        sim.ships[1].place(sim.own().pos() + dvec2{0, range}, 0);
        EXPECT_EQ(sim.radar_start_ranges()[0], idx) << range;
    }
}
