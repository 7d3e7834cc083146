#pragma once
#include "scenes/instruments/radar_controls.h"

// A key of the radar's keyboard: what it does, whether it is lit, and what stands on it when that changes.
struct RadarKeyRow {
    const char* name;
    void (*press)(RadarControls&, Arpa&);
    bool (*lit)(const Arpa&) = nullptr;
    std::string (*text)(const Arpa&) = nullptr;

    static int range(const RadarControls& c) { return c.main.range_idx; }
    static double miles(const RadarControls& c) { return c.main.range(); }
};

std::span<const RadarKeyRow, 12> radar_keys(RadarControls::Page);
