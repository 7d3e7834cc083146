#include "tests/ports/port_check.h"
#include <gtest/gtest.h>

// Houses stand on land, clear of quays and of each other; the great cities leave room for their landmarks.
TEST(Ports, HaveTowns)
{
    for (auto& port : made_ports()) {
        auto& d = port->data;
        bool great = port->id == "manila" || port->id == "singapore";
        EXPECT_GE(d.blocks.size(), 100u) << port->id;
        EXPECT_LE(d.blocks.size(), great ? 4000u : 1200u) << port->id;
        EXPECT_LE(d.city_pts.size(), 3000u) << port->id;
        EXPECT_FALSE(d.city.empty()) << port->id;

        int wet = 0, buried = 0, close = 0;
        for (size_t i = 0; i < d.blocks.size(); i++) {
            auto& b = d.blocks[i];
            dvec2 m{b.x, b.y};
            wet += !port->is_land(m) || port->pier_at_m(m);
            buried += std::abs(ashore(port->id, m, b.z) - port->ground_y(m))
                > 6;  // they reach 6 m into the ground
            for (size_t k = 0; k < i; k++)
                close += glm::distance(m, dvec2(d.blocks[k].x, d.blocks[k].y)) < 0.5 * std::min(b.w, b.d);
        }
        EXPECT_EQ(wet, 0) << port->id;
        EXPECT_LE(buried, int(d.blocks.size() / 50)) << port->id;
        EXPECT_EQ(close, 0) << port->id;
    }
}
