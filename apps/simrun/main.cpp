#include "apps/simrun/calls.h"
#include "sim/port/ports.h"
#include <cstdio>
#include <fmt/format.h>

#define SHIP "[--ship bulk|tanker|container|TYPE:LENGTH] [--condition loaded|ballast] "
#define WATER                                                                                                \
    "[--port PORT] [--depth M|X:M,X:M…] [--quay X] [--current KN,TO] [--wind KN,FROM] [--sea KN,FROM] "    \
    "[--swell M,S,FROM] "

const struct {
    std::string_view name;
    int (*call)(const Options&);
    std::string_view usage;  // names every option that the call takes
} CALLS[] = {
    {"calibrate", calibrate, SHIP},
    {"trials", trials, SHIP WATER},
    {"drive", drive,
        SHIP "[--telegraph NAV] [--at X,Y,HDG] [--orders FILE] [--seconds 600] [--every 1] " WATER},
    {"exercises", exercises, ""},
    {"exercise", exercise,
        "ID|INDEX|daily:DATE [--seconds 1800] [--orders FILE] [--every 10] [--tod DAY|DUSK|NIGHT] [--bf "
        "5] [--seed 0] [--guide] " SHIP},
    {"daily", daily, "DATE, as 2026-03-04"},
    {"sky", sky, "TIME LATITUDE LONGITUDE, as 2026-07-01T00:00:00Z 14.5 120.8, north and east positive"},
    {"traffic", traffic, "PORT [--seconds 7200] [--tod DAY|DUSK|NIGHT] [--bf 3]"},
    {"sweep", sweep, "PORT SEED… [--seconds 10800] [--bf 5] " SHIP},
    {"port", port, "PORT"},
    {"depth", depth, "PORT X Y… in metres east and north of the port's origin"},
};

static void usage()
{
    fmt::print("simrun: the simulation alone. One JSON object a line.\n\n");
    for (const auto& c : CALLS) fmt::print("simrun {:<10} {}\n", c.name, c.usage);
    fmt::print("\nPORT is one of");
    for (const PortEntry& port : PORTS) fmt::print(" {}", port.id);
    fmt::print("\n");
}

int main(int count, char** arguments)
{
    if (count < 2) return usage(), 0;
    try {
        for (const auto& c : CALLS)
            if (c.name == arguments[1]) return c.call(read_options(count - 1, arguments + 1, c.usage));
        throw Refusal(fmt::format("there is no call \"{}\": simrun alone lists them", arguments[1]));
    } catch (const Refusal& refusal) {
        fmt::print(stderr, "simrun: {}\n", refusal.what());
        return 2;
    }
}
