#include "base/phrase.h"
#include "scenes/shell/shell_data.h"
#include "sim/ship/vessels.h"
#include <gtest/gtest.h>

using namespace ShellData;

TEST(ShellData, SaysWhereAnExerciseIs)
{
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"headon", "OPEN SEA", "sea"},
        {"port_cebu", "CEBU–MACTAN", "ph"},
        {"m_berth", "SINGAPORE · PIER 1", "sg"},
        {"m_tss", "SINGAPORE STRAIT", "sg"},
        {"m_night", "CAPE CHANNEL", "cape"},
    };
    for (auto [id, area, group] : cases) {
        const ScenarioRecord& sc = Scenarios::at(index_of(id));
        EXPECT_EQ(area_of(sc), area);
        EXPECT_EQ(area_group(sc), group);
    }
    EXPECT_EQ(index_of("unheard of"), 0);
}

TEST(ShellData, ListsTheFirstThreeShipsByUrgency)
{
    auto lines = target_lines(Scenarios::at(index_of("traffic")), 14);
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_TRUE(lines[0].starts_with("Target ")) << lines[0];
    lines = target_lines(Scenarios::at(index_of("headon")), 14);
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_TRUE(lines[0].starts_with("Target: Brg 0")) << lines[0];
}

TEST(ShellData, ListsShipsAsTheyStartInThatSea)
{
    const ScenarioRecord& sc = Scenarios::at(index_of("crossing_standon"));
    const HullRecord hull = Vessels::hull(ShipType::bulk, Condition::loaded);
    EXPECT_EQ(target_lines(at_sea(sc, hull, {.bf = 5}).ships), target_lines(sc, hull.kn));
    const std::string gale = target_lines(at_sea(sc, hull, {.bf = 9}).ships)[0];
    EXPECT_TRUE(gale.ends_with(" · 3.7 nm · CPA 0.3 nm · TCPA 17 min · 12 kn")) << gale;
}

TEST(ShellData, CountsAndTurnsRound)
{
    EXPECT_EQ(plural(1, "minute"), "1 minute");
    EXPECT_EQ(plural(0, "point"), "0 points");
    EXPECT_EQ(plural(2, "person", "people"), "2 people");
    EXPECT_EQ(tip(-1), tip(TIPS - 1));
    EXPECT_EQ(tip(TIPS), tip(0));
    EXPECT_NE(verse_of({2031, 4, 9}).reference, verse_of({2031, 4, 10}).reference);
}
