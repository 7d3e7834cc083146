#include "engine/scene/node.h"
#include <glm/geometric.hpp>
#include <gtest/gtest.h>

// Far from the origin a child still stands where it should, to a tenth of a millimetre.
TEST(Node, PlacesChildrenInTheWorld)
{
    Node world("World");
    Node& ship = world.add("Ship");
    ship.pose = {turn_y(-1.5707963267948966), {33000, 0, -20000}};  // heading east
    Node& mast = ship.add("Mast");
    mast.pose.position = {0, 30, -100};  // toward the bow
    EXPECT_LT(glm::distance(mast.world().position, {33100, 30, -20000}), 1e-4);

    EXPECT_EQ(world.find("Ship/Mast"), &mast);

    Node& kept = world.add(ship.take(mast));
    EXPECT_EQ(&kept, &mast);
    EXPECT_EQ(ship.take(mast), nullptr);

    mast.free = true;
    world.pose.position.x = 5;
    EXPECT_EQ(mast.world().position.x, 0);
}

TEST(Node, BoundsHoldAllBelow)
{
    MeshData d;
    d.surface().vertices = {{.position = {-1, 0, 0}}, {.position = {1, 2, 0}}};
    Node ship("Ship");
    Node& hull = ship.add("Hull", mesh(std::move(d)));
    hull.pose.position.z = 10;
    EXPECT_EQ(ship.bounds().low, glm::vec3(-1, 0, 10));
    EXPECT_EQ(ship.bounds().high, glm::vec3(1, 2, 10));
    EXPECT_TRUE(Node().bounds().empty());
}
