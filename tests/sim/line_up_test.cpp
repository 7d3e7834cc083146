#include "tests/sim/sailing.h"
#include <glm/geometric.hpp>
#include <gtest/gtest.h>

TEST(LineUp, ReadsShips)
{
    const std::pair<const char*, int> cases[]
        = {{"colreg", 13}, {"types", 8}, {"bulk", 1}, {"tug:towing,bulk::ballast:200", 2}, {"", 1},
            {"submarine", -1}, {"bulk:flying", -1}, {"bulk:::long", -1}, {"bulk::::", -1}};
    for (auto [text, ships] : cases) {
        const auto found = LineUp::read(text);
        EXPECT_EQ(found ? int(found->size()) : -1, ships) << text;
    }
}

// Abreast across the line of sight, as far apart as asked; those under way keep their order.
TEST(LineUp, StandsInARow)
{
    Simulation sim = under_way(ShipType::bulk);
    ASSERT_EQ(sim.load(Scenarios::at(5)), "");
    sim.line_up({.ships = *LineUp::read("bulk:anchored,tug:towing,coaster:aground"), .nm = 1, .gap = 400});
    ASSERT_EQ(sim.ships.size(), 4u);
    EXPECT_EQ(sim.watch.now.others.size(), 4u);  // with the barge
    const auto from_own = [&](int i) { return sim.ships[size_t(i)].pos() - sim.own().pos(); };
    EXPECT_NEAR(length(from_own(2)), 1, 1e-9);
    EXPECT_NEAR(distance(from_own(1), from_own(2)) * SimMath::NM, 400, 1e-6);
    const dvec2 aground = sim.ships[3].pos();
    sail(sim, 60);
    EXPECT_EQ(sim.ships[3].pos(), aground);
    EXPECT_GT(sim.ships[2].sog(), 4);
}
