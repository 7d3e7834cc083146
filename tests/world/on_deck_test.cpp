#include "base/folders.h"
#include "scenes/ships/ships.h"
#include "scenes/world/camera.h"
#include "scenes/world/green_water.h"
#include "scenes/world/house_flag.h"
#include "sim/ship/vessels.h"
#include <gtest/gtest.h>

using namespace SimMath;
using glm::dvec3;

namespace {

struct OnDeck : testing::TestWithParam<ShipType> {
    static const ShipLooks& looks()
    {
        static const ShipLooks all(system_folders().data);
        return all;
    }
    std::shared_ptr<ShipTemplate> ship = std::make_shared<ShipTemplate>(
        ShipTemplate{.near = build_ship(looks(), own_ship(Vessels::hull(GetParam())))});
    Node root;
    ShipView view{root, ship};
};

}

TEST_P(OnDeck, FromAWingOneSeesPastTheWheelhouse)
{
    const FarSide house = eye_places(ship->near).house;
    for (double off_bow : {-10, -60, -165, 95}) EXPECT_FALSE(house.hides(1, off_bow)) << off_bow;
    EXPECT_TRUE(house.hides(1, -95, 4));
    const double over = GetParam() == ShipType::tanker ? 6 : 28;  // from her long wings its roof looks low
    EXPECT_FALSE(house.hides(1, -95, over));
}

TEST_P(OnDeck, FlagFliesToLeeward)
{
    HouseFlag flag(view);
    const Node* cloth = view.node.find("HouseFlag");
    ASSERT_TRUE(cloth);
    EXPECT_GT(cloth->pose.position.y, ship->near.house.compass_y + 4);
    const std::pair<double, dvec3> cases[] = {
        {0, {0, 0, 1}}, {40, {-0.64, 0, 0.77}}, {90, {-1, 0, 0}}, {320, {0.64, 0, 0.77}}, {180, {0, 0, -1}}};
    for (auto [from, fly] : cases) {
        flag.fly({from, 20}, 0);
        EXPECT_LT(glm::distance(cloth->pose.basis[0], fly), 0.01) << from << "° off the bow";
    }
}

TEST_P(OnDeck, GreenWaterPartsAtTheWindlassesAndDrains)
{
    const HullForm& h = ship->near.hull;
    const double deck = h.fb() + h.fc_h, from = -h.L / 2, to = -h.x_b;
    const Image relief = deck_relief(ship->near, deck, from, to);
    auto at = [&](dvec3 p) {
        return relief.at(
            int((p.x / h.B + 0.5) * relief.width), int((p.z - from) / (to - from) * relief.height));
    };
    for (double side : {-1., 1.}) {
        const dvec3 drum = ship->near.hawse->gypsy * dvec3(side, 1, 1);
        EXPECT_GT(at(drum)[0], 120);
        EXPECT_GT(at(drum + dvec3(0, 0, 1.8))[1], 60);  // in its lee
    }
    EXPECT_EQ(at({0, 0, from + 8})[0], 0);  // where one walks

    GreenWater water(view);
    const Node* sheet = view.node.find("GreenWater");
    BowSea bow;
    water.update(bow, {}, 0.1);
    EXPECT_FALSE(sheet->visible);
    bow.greens = 1;
    water.update(bow, {}, 0.1);
    EXPECT_TRUE(sheet->visible);
    for (double t = 0; t < GreenWater::LASTS; t += 0.1) water.update(bow, {}, 0.1);
    EXPECT_FALSE(sheet->visible);
}

INSTANTIATE_TEST_SUITE_P(Own, OnDeck, testing::Values(ShipType::bulk, ShipType::tanker, ShipType::container),
    [](auto& of) { return std::string(SHIP_TYPE(of.param)); });
