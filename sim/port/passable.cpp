#include "sim/port/passable.h"
#include "base/text.h"
#include "sim/port/bridges.h"
#include <fmt/format.h>

std::string too_deep(const PortData& port, const HullRecord& hull)
{
    const auto cm = [](double m) { return std::lround(m * 100); };
    const double channel = port.channel ? port.channel->depth : 0, deep = hull.deepest();
    if (channel <= 0 || cm(deep) <= cm(channel) - 100) return "";
    return fmt::format("Her draught {} m is too deep for the {} m dredged channel here (under-keel clearance "
                       "under 1 m) — she will ground in it.",
        fixed(deep, 1), fixed(channel, 1));
}

std::string too_high(const PortData& port, double air_draught)
{
    const double bridge = PortBridge::least_clearance(port);
    if (bridge <= 0 || air_draught <= bridge) return "";
    return fmt::format("Her air draught {} m is over the lowest bridge clearance here ({} m) — she cannot "
                       "pass under it.",
        fixed(air_draught, 1), int(bridge));
}
