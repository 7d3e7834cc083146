#pragma once
#include "base/words.h"

// Words that exercises, traffic, lights and weather share

enum class TimeOfDay { day, dusk, night };

inline constexpr Words<TimeOfDay> TIME_OF_DAY{{"DAY", "DUSK", "NIGHT"}};

enum class WeatherKind { clear, rain, squall, thunder, fog };

inline constexpr Words<WeatherKind> WEATHER_KIND{{"clear", "rain", "squall", "thunder", "fog"}};

// What another ship is there for. In an encounter it says her part towards the own ship.
enum class TrafficRole { standon, giveway, headon, route, anchored, showcase };

inline constexpr Words<TrafficRole> TRAFFIC_ROLE{
    {"standon", "giveway", "headon", "route", "anchored", "showcase"}};

// What the Rules ask of the own ship towards another.
enum class Duty { none, keep_clear, meet, overtake, stand_on, overtaken, fog };
