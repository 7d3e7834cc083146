#pragma once
#include "sim/port/port.h"
#include "sim/ship/sim_env.h"
#include "sim/traffic/target_record.h"

// The course nearest to the one she wants that has water under her and room to everyone she must mind.
struct Way {
    double off = 0;                   // degrees off the wanted course
    std::optional<Telegraph> slower;  // when no course will do
    bool minding = false;             // she keeps clear of somebody, if only by staying on her side
    double room = 0.5;                // nm that she leaves the others
};

// What a ship sees when she chooses her course: the others, the water and the lanes.
struct WayFinder {
    std::span<const Vessel> ships;  // own ship first
    std::span<const TargetRecord> targets;
    const SimEnv& env;
    const PortWorld* port = nullptr;  // its lanes and breakwaters; the water itself is in env

    Way find_way(const Vessel&, const RoutePart&, double wanted) const;

    bool water(const Vessel&, dvec2 at) const;  // enough for her, squat and a metre included

    // The course nearest to that one with six minutes of water ahead; none, when she is shut in.
    std::optional<double> afloat(const Vessel&, double course) const;
};
