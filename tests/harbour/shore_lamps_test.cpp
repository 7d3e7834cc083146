#include "scenes/harbour/shore_lamps.h"
#include <gtest/gtest.h>

// In fog the glow round a lamp widens with distance, then both drown; by day none burns.
TEST(ShoreLamps, DrownInFog)
{
    Node node;
    ShoreLamps lamps{.kinds = {{{1, 1, 1}, 18, 1, {{0, 30, 0}}}}, .node = &node};
    auto seen = [&](double metres, double vis_nm, TimeOfDay tod) {
        Camera camera;
        camera.pose.position = {0, 25, metres};
        lamps.update(camera, vis_nm, tod);
        return node.lamps;
    };
    const auto near = seen(150, 0.4, TimeOfDay::night), far = seen(900, 0.4, TimeOfDay::night);
    ASSERT_EQ(near.size(), 2u);
    ASSERT_EQ(far.size(), 2u);
    EXPECT_TRUE(near[1].halo && far[1].halo);
    EXPECT_GT(far[1].size, 1.3 * near[1].size);
    EXPECT_LT(far[0].size, near[0].size);
    EXPECT_TRUE(seen(3500, 0.4, TimeOfDay::night).empty());
    EXPECT_EQ(seen(9000, 0, TimeOfDay::night).size(), 1u) << "a lamp without its glow: marks stand before it";
    EXPECT_TRUE(seen(150, 0.4, TimeOfDay::day).empty());
}
