#include "sim/sky/calendar.h"
#include "base/local_time.h"
#include "base/text.h"
#include <algorithm>
#include <fmt/format.h>

namespace {

// Rounds towards minus infinity, so the years before 0 count on.
int floor_div(int a, int b)
{
    return a / b - (a % b < 0);
}

}

std::string Calendar::key_of(Date d)
{
    return fmt::format("{:04}-{:02}-{:02}", d.year, d.month, d.day);
}

Date Calendar::parse(std::string_view key)
{
    auto parts = split(key, '-');
    if (parts.size() != 3) return {};
    int64_t n[3];
    for (int i = 0; i < 3; i++) {
        auto value = parse_whole(parts[i]);
        if (!value) return {};
        n[i] = *value;
    }
    return {int(std::clamp<int64_t>(n[0], 0, 9999)), int(std::clamp<int64_t>(n[1], 1, 12)),
        int(std::clamp<int64_t>(n[2], 1, 31))};
}

std::optional<Date> Calendar::read(std::string_view text)
{
    Date date = parse(text);
    if (key_of(date) != text || from_day(day_number(date)) != date) return {};
    return date;
}

// Years begin in March here, so that the leap day is the last of its year. 400 years have 146097 days.
int Calendar::day_number(Date d)
{
    int y = d.year - (d.month <= 2), era = floor_div(y, 400), yoe = y - 400 * era;
    int doy = (153 * ((d.month + 9) % 12) + 2) / 5 + d.day - 1;
    return 146097 * era + 365 * yoe + yoe / 4 - yoe / 100 + doy - 719468;
}

Date Calendar::from_day(int number)
{
    int z = number + 719468, era = floor_div(z, 146097), doe = z - 146097 * era;
    int yoe = (doe - doe / 1460 + doe / 36524 - doe / 146096) / 365;
    int doy = doe - (365 * yoe + yoe / 4 - yoe / 100), mp = (5 * doy + 2) / 153;
    int month = mp < 10 ? mp + 3 : mp - 9;
    return {yoe + 400 * era + (month <= 2), month, doy - (153 * mp + 2) / 5 + 1};
}

std::string Calendar::pretty(Date d)
{
    constexpr std::string_view months[]
        = {"JAN", "FEB", "MAR", "APR", "MAY", "JUN", "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};
    constexpr std::string_view days[] = {"MON", "TUE", "WED", "THU", "FRI", "SAT", "SUN"};
    int weekday = ((day_number(d) + 3) % 7 + 7) % 7;  // day 0 was a Thursday
    return fmt::format("{} {} {} {}", days[weekday], d.day, months[d.month - 1], d.year);
}

Date Calendar::today()
{
    const std::tm now = local_time();
    return {now.tm_year + 1900, now.tm_mon + 1, now.tm_mday};
}
