#pragma once
#include <algorithm>
#include <cassert>
#include <string_view>

// The ports, a row each. `ports/README.md` says what else a new one needs.
struct PortEntry {
    std::string_view id;
    std::string_view area;   // as the trainee reads it
    std::string_view group;  // under which the lists of exercises show it
};

inline constexpr PortEntry PORTS[] = {
    {"manila", "Manila Bay", "ph"},
    {"cape", "Cape Channel", "cape"},
    {"singapore", "Singapore Strait", "sg"},
    {"batangas", "Batangas Bay", "ph"},
    {"subic", "Subic Bay", "ph"},
    {"cebu", "Cebu–Mactan", "ph"},
};

inline const PortEntry& port_entry(std::string_view id)
{
    auto row = std::ranges::find(PORTS, id, &PortEntry::id);
    assert(row != std::end(PORTS));
    return *row;
}
