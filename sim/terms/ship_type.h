#pragma once
#include "base/words.h"

// What kind of ship she is, and what she is doing in the sense of the collision regulations.

// clang-format off
enum class ShipType {
    bulk, tanker, vlcc, container, general, coaster, pctc, lng, lng_moss, lpg, ropax,
    osv, trawler, seiner, tug, pilot, banca, yacht, barge  // a barge is only ever towed
};

inline constexpr Words<ShipType> SHIP_TYPE{{
    "bulk", "tanker", "vlcc", "container", "general", "coaster", "pctc", "lng", "lng_moss", "lpg", "ropax",
    "osv", "trawler", "seiner", "tug", "pilot", "banca", "yacht", "barge"}};

enum class NavStatus {
    underway, anchored, moored, nuc, ram, cbd, trawling, fishing, pilot_duty, towing, aground, sailing,
    motor_sailing, towed  // towed: a barge
};

inline constexpr Words<NavStatus> NAV_STATUS{{
    "underway", "anchored", "moored", "nuc", "ram", "cbd", "trawling", "fishing", "pilot_duty", "towing",
    "aground", "sailing", "motor_sailing", "towed"}};

// clang-format on
constexpr bool at_rest(NavStatus s)
{
    return s == NavStatus::anchored || s == NavStatus::moored || s == NavStatus::aground;
}

enum class Condition { loaded, ballast };

inline constexpr Words<Condition> CONDITION{{"loaded", "ballast"}};
