#include "sim/sky/calendar.h"
#include <gtest/gtest.h>

TEST(Calendar, DaysAndKeys)
{
    const std::pair<const char*, int> cases[] = {{"1970-01-01", 0}, {"2000-03-01", 11017}, {"1969-12-31", -1},
        {"2030-12-25", 22273}, {"1600-02-29", -135081}};
    for (auto [key, day] : cases) {
        EXPECT_EQ(Calendar::day_number(Calendar::parse(key)), day) << key;
        EXPECT_EQ(Calendar::key_of(Calendar::from_day(day)), key);
    }
    EXPECT_EQ(Calendar::pretty({2030, 12, 25}), "WED 25 DEC 2030");
    EXPECT_EQ(Calendar::pretty({}), "THU 1 JAN 1970");
    EXPECT_EQ(Calendar::day_number({2030, 2, 31}), Calendar::day_number({2030, 3, 3}));
}

TEST(Calendar, MalformedKeys)
{
    EXPECT_EQ(Calendar::parse("2030-13-40"), (Date{2030, 12, 31}));
    EXPECT_EQ(Calendar::parse("2030-1-5"), (Date{2030, 1, 5}));
    for (const char* key : {"", "x-1-1", "2030-01", "2030-01-01-01", "2030--1"})
        EXPECT_EQ(Calendar::parse(key), Date{}) << key;
    EXPECT_EQ(Calendar::read("2028-02-29"), (Date{2028, 2, 29}));
    for (const char* key : {"", "2030-1-5", "2030-02-29", "2030-13-01", "2030-00-10", "junk"})
        EXPECT_FALSE(Calendar::read(key)) << key;
}

// 26 hours apart it is never the same day.
TEST(Calendar, TodayIsTheDayWhereTheDeviceIsNow)
{
    const char* zone = std::getenv("TZ");
    const std::string before = zone ? zone : "";
    setenv("TZ", "EAST-14", 1);
    const Date east = Calendar::today();
    setenv("TZ", "WEST12", 1);
    const Date west = Calendar::today();
    zone ? setenv("TZ", before.c_str(), 1) : unsetenv("TZ");
    EXPECT_NE(east, west);
}
