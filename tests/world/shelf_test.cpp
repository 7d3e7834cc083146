#include "base/folders.h"
#include "scenes/world/shelf.h"
#include <gtest/gtest.h>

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
    shelf.prepare({{ShipType::bulk, 200, 3}, {ShipType::bulk, 205, 7}, {ShipType::tanker, 240, 3}});
    EXPECT_EQ(shelf.size(), 2u);
    auto bulk = shelf.ship(ShipType::bulk, 195, 11);
    EXPECT_EQ(bulk, shelf.ship(ShipType::bulk, 210, 3));
    shelf.trim(0);
    EXPECT_EQ(shelf.size(), 1u);
    EXPECT_EQ(bulk, shelf.ship(ShipType::bulk, 200, 1));
}
