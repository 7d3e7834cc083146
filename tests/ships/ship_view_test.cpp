#include "base/folders.h"
#include "scenes/ships/ship_view.h"
#include "scenes/ships/ships.h"
#include "sim/ship/vessels.h"
#include <algorithm>
#include <array>
#include <gtest/gtest.h>

struct Shown : testing::Test {
    ShipLooks looks{system_folders().data};
    Node world{"World"};
    std::shared_ptr<ShipTemplate> bulk = [&] {
        auto t = std::make_shared<ShipTemplate>();
        ShipOrder order = traffic_ship(ShipType::bulk, 200);
        t->near = build_ship(looks, order), order.far = true, t->far = build_ship(looks, order);
        return t;
    }();
    ShipView view{world, bulk};

    // The colours that an eye sees `nm` away on a bearing from her bow at night; halos aside.
    int lamps(double bearing, double nm)
    {
        Camera eye;
        double a = bearing * SimMath::DEG, away = nm * SimMath::NM;
        eye.pose.position = {away * std::sin(a), 10, -away * std::cos(a)};
        view.signals.update({}, 0, eye, 0, TimeOfDay::night);
        auto& all = world.find("Ship/Signals")->lamps;
        return int(std::ranges::count(all, false, &Lamp::halo));
    }
};

TEST_F(Shown, LightsBurnInTheirSectorsAndRanges)
{
    view.signals.show(looks, ColregLights::plan(view.light_ref(), NavStatus::underway));
    EXPECT_EQ(lamps(60, 1), 3);   // two masthead lights and the green one
    EXPECT_EQ(lamps(0, 1), 4);    // both sidelights from right ahead
    EXPECT_EQ(lamps(180, 1), 1);  // the sternlight
    EXPECT_EQ(lamps(60, 5), 2);   // the green one is too far
    EXPECT_EQ(lamps(60, 8), 0);
}

TEST_F(Shown, ASmallerCopyKeepsTrueDayShapes)
{
    view.place({}, 0.5);
    EXPECT_DOUBLE_EQ(view.light_ref().L, 100);
    view.signals.show(looks, ColregLights::plan(view.light_ref(), NavStatus::anchored));
    Node& ball = *world.find("Ship/Signals/Shape");
    EXPECT_DOUBLE_EQ(glm::length(ball.world().basis[0]), 0.6);
    EXPECT_LT(ball.world().position.z, -35);  // at her bow
}

// From afar they are drawn larger: two balls may neither become a cylinder nor hang into the deck.
TEST_F(Shown, LargerDayShapesKeepApart)
{
    LightPlan plan = ColregLights::plan(view.light_ref(), NavStatus::ram);
    view.signals.show(looks, plan);
    double above = plan.shapes[0].pos.y + 0.3 + 1.5;  // the lower end of the shape above
    for (size_t i = 0; i < plan.shapes.size(); ++i) {
        const PlanShape& s = plan.shapes[i];
        const glm::vec4 data = world.find("Ship/Signals")->children()[i]->instances->list[0].data;
        EXPECT_GT(data.y, 3);
        const double middle = s.pos.y - data.x * s.size * (data.y - 1), half = data.y * s.height() / 2;
        EXPECT_NEAR(above - (middle + half), 1.5, 1e-4);
        above = middle - half;
    }
    EXPECT_NEAR(above, plan.foot, 1e-4);
}

// Boom and jib swing out on the side away from the wind; right before it they stay on the side where they
// are.
TEST(Yacht, SetsHerSailsByTheWind)
{
    ShipLooks looks{system_folders().data};
    Node world{"World"};
    auto yacht = std::make_shared<ShipTemplate>();
    yacht->near = build_ship(looks, traffic_ship(ShipType::yacht, 15));
    ShipView view{world, yacht};
    for (auto [wind, boom] : {std::pair(40, -11), {90, -38}, {-90, 38}, {-178, 80}, {178, 80}, {165, -77}}) {
        view.trim_sails(wind);
        const Node &to_port = *view.part(PartId::sails, 0), &to_starboard = *view.part(PartId::sails, 1);
        EXPECT_EQ(to_port.visible, boom < 0) << wind;
        EXPECT_NE(to_port.visible, to_starboard.visible) << wind;
        const glm::dvec3 aft = to_port.pose.basis[2];
        EXPECT_NEAR(std::atan2(aft.x, aft.z) / SimMath::DEG, boom, 1) << wind;
    }
}

TEST_F(Shown, TheFarModelComesAndGoesWithAMargin)
{
    Camera eye;
    auto far_at = [&](double metres) {
        eye.pose.position.x = metres;
        view.choose_model(eye, 720, 1.5);  // 60 degrees: 1.5 m a pixel at 935 m
        return !world.find("Ship/Body/Near")->visible;
    };
    for (auto [metres, far] : {std::pair(950, false), {1100, true}, {920, true}, {800, false}})
        EXPECT_EQ(far_at(metres), far) << metres;
    view.choose_model(eye, 720, 0);
    EXPECT_TRUE(world.find("Ship/Body/Near")->visible);
}

// Parts without softened edges, for a phone: neither under glasses nor once it draws better pictures.
TEST_F(Shown, OnASmallPictureTheOwnShipIsLight)
{
    const ShipOrder order = own_ship(Vessels::hull(ShipType::bulk, Condition::loaded));
    auto ship = std::make_shared<ShipTemplate>();
    ship->near = build_ship(looks, order), lighten(ship->near, looks, order);
    ShipView own(world, ship);
    auto triangles = [&](PartId id) { return own.part(id)->mesh->triangles; };
    const std::array parts{PartId::fittings, PartId::room, PartId::hull};
    struct Case {
        const char* from;
        glm::dvec3 eye;
        double fov;
        bool small;
        std::array<bool, 3> light;
    };
    const Wheelhouse& w = *ship->near.bridge;
    const Case cases[] = {
        {"the bridge", w.eye, 62, true, {true, false, false}},
        {"a wing", w.wing_eye, 62, true, {true, true, false}},
        {"outside", w.eye + glm::dvec3(90, 0, 0), 62, true, {true, true, true}},
        {"outside, through glasses", w.eye + glm::dvec3(90, 0, 0), 7, true, {false, false, false}},
        {"outside again", w.eye + glm::dvec3(90, 0, 0), 62, true, {true, true, true}},
        {"outside, with more to spend", w.eye + glm::dvec3(90, 0, 0), 62, false, {false, false, false}},
    };
    std::array<size_t, 3> full;
    for (size_t i = 0; i < parts.size(); ++i) full[i] = triangles(parts[i]);
    for (const Case& c : cases) {
        Camera eye;
        eye.pose.position = c.eye, eye.fov = c.fov;
        own.choose_gear(eye, {.metres = 43, .eased = c.small, .small = c.small, .end = 100});
        for (size_t i = 0; i < parts.size(); ++i)
            EXPECT_EQ(triangles(parts[i]) < full[i], c.light[i]) << c.from << ", part " << int(parts[i]);
    }
}
