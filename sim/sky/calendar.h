#pragma once
#include <optional>
#include <string>
#include <string_view>

struct Date {
    int year = 1970, month = 1, day = 1;
    bool operator==(const Date&) const = default;
};

// Dates are written "2030-12-25"; the day's exercise and the career are kept under such keys.
namespace Calendar {

std::string key_of(Date date);
Date parse(std::string_view key);  // 1970-01-01 when it isn't a date; month and day clamped

std::optional<Date> read(std::string_view text);  // only a day that exists, as "2030-12-25"

int day_number(Date date);  // days since 1970-01-01
Date from_day(int number);

std::string pretty(Date date);  // "WED 25 DEC 2030"
Date today();                   // by the clock and time zone of this machine

}
