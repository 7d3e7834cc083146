#pragma once
#include "engine/sound/mixer.h"
#include "scenes/kit/outlook.h"
#include "sim/simulation.h"

// Everything aboard and around that sounds without end, each a loop of its own.
enum class SoundLayer {
    // clang-format off
    spray, shaft, ram, foam, cavitation, hull, genset, ambience, wash, wind, lap, race, tug,
    engine_36, exhaust_36, prop_36, engine_50, exhaust_50, prop_50, engine_67, exhaust_67, prop_67,
    engine_86, exhaust_86, prop_86, engine_105, exhaust_105, prop_105,
    // clang-format on
};

// What of the own ship can be heard now.
struct ShipNoise {
    double rpm = 0, rpm_full = 100;  // rev/min, without a sign
    bool astern = false;
    double fuel = 0;                    // the engine's load, 0 to 1.5; 1: at sea speed
    double ram = 0;                     // the rudder's speed, 0 to 1
    double stw = 0, cross = 0;          // kn through the water: ahead; across, at her ends
    double swell = 0, burst = 0;        // her motion in the sea, water thrown up at the bow: 0 to 1
    double tugs = 0;                    // power they give, 0 to 1.25
    double wind_from = 0, wind_kn = 0;  // over the deck, off the bow
    double gust = 1;                    // by how much it is stronger now
    Power power = Power::main;          // that runs generators and fans
};

// Keeps it up to date. The engine's load follows with time, as steel does, and a burst of spray takes its
// own.
class ShipListener {
public:
    ShipNoise now;

    void begin(const Simulation&);
    void follow(const Simulation&, double dt);  // each frame

private:
    double full_thrust = 1;             // N, at sea speed
    double last_rpm = 0, gain_rpm = 0;  // gain_rpm: rev/min a second
    double last_rudder = 0, last_time = 0;
    double spray = -1;  // s left of the last burst
    int slams = 0;

    void load(const Vessel&, double dt);
    void sea(const Simulation&, double dt);
};

struct EarPlace {
    Outlook::From from = Outlook::From::bridge;
    double look = 0;  // degrees off the bow
    int wing = 1;     // 1 starboard, -1 port
    double near = 1;  // 1: aboard; the farther off, the less

    static EarPlace of(const Outlook&, double ship_length);
};

// Where each loop is to go, and in how many seconds it makes 63 % of the way.
struct LayerLevel {
    double gain = 0, pitch = 1;
    double rise = 0.35, fall = rise;
};
using LayerLevels = Table<SoundLayer, LayerLevel>;

// What stands still keeps its pitch.
void set_levels(LayerLevels&, const ShipNoise&, const EarPlace&);

// The wind at the ear: from which side, -1 left to 1 right, and how much of it the house keeps off.
struct WindAtEar {
    double side = 0, heard = 1;
};
WindAtEar wind_at(const ShipNoise&, const EarPlace&);
