#pragma once
#include "base/color.h"
#include "base/image.h"
#include "base/rect.h"
#include <span>
#include <string_view>

// What is printed on the consoles: one picture for all panels of all wheelhouses, and the table of keys that
// it is drawn from. Lengths in px, 512 to a metre.

constexpr double PX = 512;
constexpr glm::dvec2 ATLAS{1024, 512};

enum class PrintedPanel : uint8_t {
    nav_lights,
    steering,
    main_engine,
    alarms,
    vhf,
    whistle,
    windows,
    dimmer,
    radar_keys,
    ecdis_keys
};
Rect place_of(PrintedPanel);  // in the picture

// Lamps on the consoles that follow the ship: bits for ShipLooks::show_watch().
namespace WatchLamp {
enum : uint16_t {
    hand = 1,
    autopilot = 2,
    nfu = 4,
    pump_1 = 8,
    pump_2 = 16,
    overload = 32,
    masts = 64,
    sides = 128,
    stern = 256,
    anchor = 512,
    nuc = 1024,
    bridge_control = 2048,
    engine_ready = 4096,
};
}

struct ConsoleKey {
    enum Kind : uint8_t {
        key,
        led,
        lamp,
        round,
        knob
    };  // led: a key with a lamp in it; the last two are solids

    PrintedPanel panel;
    Kind kind;
    Rect at;  // from the panel's upper left corner; of round ones x and y are the middle
    Color face;
    std::string_view label, legend;  // printed under it, on it
    bool lit = false;
    double cap = 0;      // m that its top stands above the panel
    uint16_t watch = 0;  // its WatchLamp; then the picture shows it lit
};
std::span<const ConsoleKey> console_keys();

// The picture in sRGB. Its alpha says how much of a colour shines by itself.
Image console_art();
