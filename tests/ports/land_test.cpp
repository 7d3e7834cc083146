#include "tests/ports/port_check.h"
#include <gtest/gtest.h>

// The land that is seen lies where the chart and the keel have it.
TEST(Ports, ShowTheLandOfTheChart)
{
    for (auto& port : made_ports()) {
        auto& land = port->ground;
        EXPECT_GT(land.index.size() / 3, 5'000u) << port->id;
        EXPECT_LE(land.index.size() / 3, 80'000u) << port->id;

        int off = 0, faces_down = 0;
        for (size_t t = 0; t < land.index.size(); t += 3) {
            auto corner = [&](size_t k) { return land.pos[land.index[t + k]]; };
            auto a = corner(0), b = corner(1), c = corner(2), middle = (a + b + c) / 3.f;
            if (std::min({a.y, b.y, c.y}) < 0) continue;  // the skirt
            off += !port->is_land({middle.x, -middle.z});
            faces_down += glm::cross(c - a, b - a).y < 0;
        }
        EXPECT_EQ(off, 0) << port->id << ": triangles over water";
        EXPECT_EQ(faces_down, 0) << port->id;
    }
}

TEST(Ports, StandOnLevelQuays)
{
    for (auto& port : made_ports())
        for (auto& p : structures_of<Pier>(port->data))
            for (double behind = 60; behind <= 280; behind += 20) {
                dvec2 m = p.c - pier_axis(p) * (p.len / 2 + behind);
                EXPECT_NEAR(port->ground_y(m), DECK_Y, 0.3) << port->id << " at " << place(m);
            }
}
