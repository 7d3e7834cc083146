#include "scenes/world/track_aid.h"
#include <gtest/gtest.h>

using namespace SimMath;

// Three minutes ahead of a ship steering north at 10 knots: over the ground, wherever the stream carries her.
TEST(TrackAid, EndsWhereShipAndStreamTakeHer)
{
    const std::pair<dvec2, double> cases[] = {{{0, 0}, 0}, {{2, 0}, 0}, {{0, -3}, 0}, {{0, 0}, 0.4}};
    for (auto [stream, sway] : cases) {
        Node root;
        TrackRibbons aid(root);
        Moment now;
        now.ships = {{.vel = dvec2(sway, 10) + stream, .stw = 10, .sway = sway}};
        aid.show(now, 200, 1000, TimeOfDay::day);
        const auto& last = root.children()[0]->mesh->data.surfaces[0].vertices.back();  // on the third disc
        const dvec2 end = stream * KN * 180. + dvec2(0, 10 * KN * 180 + 100);
        EXPECT_NEAR(last.position.x, end.x, 10) << stream.x << ' ' << stream.y;
        EXPECT_NEAR(last.position.z, -end.y, 10) << stream.x << ' ' << stream.y;
    }
}
