#pragma once
#include <algorithm>
#include <cassert>
#include <cmath>
#include <string_view>

// The ports, a row each. `ports/README.md` says what else a new one needs.
struct PortEntry {
    std::string_view id;
    std::string_view area;   // as the trainee reads it
    std::string_view group;  // under which the lists of exercises show it
    double open;             // 0..1: how much of what a gale adds to the sea gets up there
};

inline constexpr PortEntry PORTS[] = {
    {"manila", "Manila Bay", "ph", 0.2},
    {"cape", "Cape Channel", "cape", 0.35},
    {"singapore", "Singapore Strait", "sg", 0.15},
    {"batangas", "Batangas Bay", "ph", 0.15},
    {"subic", "Subic Bay", "ph", 0.2},
    {"cebu", "Cebu–Mactan", "ph", 0.05},
};

inline const PortEntry& port_entry(std::string_view id)
{
    auto row = std::ranges::find(PORTS, id, &PortEntry::id);
    assert(row != std::end(PORTS));
    return *row;
}

// kn: the wind that in the open would raise the sea of this port. Shores hold back little of what a fresh
// breeze raises; a gale lacks the miles that it needs.
inline double sea_wind(const PortEntry& port, double wind)
{
    constexpr double FRESH = 17;
    return wind <= FRESH ? wind : std::lerp(FRESH, wind, port.open);
}
