#pragma once
#include "sim/port/port.h"
#include "sim/ship/sim_env.h"
#include "sim/traffic/target_record.h"
#include <array>
#include <span>

constexpr double STOPPED = 2;  // kn at most, drifting

// A small craft turns where she lies: she passes closer to who lies still, and needs less water ahead.
inline bool nimble(const Vessel& v)
{
    return v.length_m < 50 && v.tow_len == 0;
}

// The course nearest to the one she wants that has water under her and room to everyone she must mind.
struct Way {
    double off = 0;                   // degrees off the wanted course
    std::optional<Telegraph> slower;  // when no course will do
    bool minding = false;             // she keeps clear of somebody, if only by staying on her side
    double room = 0.5;                // nm that she leaves the others
    int side = 0;                     // on which she passes the stopped own ship: -1 port, 1 starboard
    int free = 0;                     // s that she could have turned back
};

// A ship as the others see her. Her keel runs from bow to stern, or to the end of her tow.
struct SeenShip {
    const Vessel* v;
    dvec2 pos, vel, bow, stern;  // nm and kn; bow and stern from her place
    double reach, breadth;       // nm, half her length and half her beam
    bool lies, fast;             // at anchor or stopped; made fast
    bool holds;                  // she keeps clear of nobody but the own ship

    SeenShip() = default;
    SeenShip(const Vessel&, const TargetRecord*);
};

// What a ship sees when she chooses her course: the others, the water and the lanes. Made anew each second.
struct WayFinder {
    const SimEnv& env;
    const PortWorld* port;            // its lanes and breakwaters; the water itself is in env
    std::array<SeenShip, 128> ships;  // own ship first
    size_t count;

    WayFinder(std::span<const Vessel>, std::span<const TargetRecord>, const SimEnv&, const PortWorld*);

    Way find_way(const Vessel&, const RoutePart&, double wanted) const;

    bool water(const Vessel&, dvec2 at) const;             // enough for her, squat and a metre included
    bool shoal_ahead(const Vessel&, double course) const;  // within six minutes
};
