#include "base/folders.h"
#include "scenes/world/shelf.h"
#include "sim/port/port.h"
#include <gtest/gtest.h>
#include <thread>

TEST(Shelf, SizeClasses)
{
    const std::tuple<ShipType, double, double> cases[] = {
        {ShipType::bulk, 140, 160},
        {ShipType::pilot, 22, 22},  // 24 is more than pilot boats have
        {ShipType::trawler, 30, 32},
        {ShipType::coaster, 45, 70},
        {ShipType::general, 200, 190},
        {ShipType::container, 90, 120},
    };
    for (auto [type, length, size] : cases)
        EXPECT_EQ(Shelf::size_class(type, length), size) << SHIP_TYPE(type) << " " << length;
}

// Ships of about the same length share one; the longest unused go first.
TEST(Shelf, KeepsWhatIsUsed)
{
    Shelf shelf(system_folders().data);
    shelf.want({{ShipType::bulk, 200, 3}, {ShipType::bulk, 205, 7}, {ShipType::tanker, 240, 3}});
    shelf.wait_for_all();
    EXPECT_EQ(shelf.size(), 2u);
    auto bulk = shelf.ship(ShipType::bulk, 195, 11);
    EXPECT_EQ(bulk, shelf.ship(ShipType::bulk, 210, 3));
    shelf.trim(0);
    EXPECT_EQ(shelf.size(), 1u);
    EXPECT_EQ(bulk, shelf.ship(ShipType::bulk, 200, 1));
}

// A worker makes all of it; then the exercise may start there any number of times, with the open sea between.
TEST(Shelf, KeepsAPortWithItsChartAndItsEchoes)
{
    const Folders folders = system_folders();
    const auto port = load_port(folders, "subic").port;
    ASSERT_TRUE(port);
    Shelf shelf(folders.data);
    while (shelf.prepare(port)) std::this_thread::yield();
    const std::weak_ptr<PortViews> first = shelf.port(port);
    ASSERT_TRUE(first.lock());
    EXPECT_EQ(first.lock()->chart.port, port);
    EXPECT_EQ(first.lock()->radar.area.levels.size(), 5u);
    EXPECT_EQ(shelf.port(nullptr), nullptr);
    EXPECT_FALSE(shelf.prepare(port));
    {
        const auto shown = shelf.port(port);
        EXPECT_EQ(shown, first.lock());
        shelf.forget_port();
        EXPECT_EQ(shelf.port(port), shown) << "a world shows it";
    }
    shelf.forget_port();
    EXPECT_TRUE(first.expired());
}
