#include "scenes/ships/wheelhouse/art.h"
#include <tuple>
#include <vector>

namespace {

constexpr Color KEY{0.24f, 0.255f, 0.275f}, RED{0.72f, 0.1f, 0.08f}, GREEN{0.1f, 0.62f, 0.24f},
    AMBER{0.88f, 0.58f, 0.1f}, BLUE{0.14f, 0.34f, 0.7f};
constexpr Color DARK_GREEN{0.05f, 0.16f, 0.08f}, DARK_RED{0.22f, 0.05f, 0.04f}, FIRE{0.2f, 0.045f, 0.04f},
    FAULT{0.2f, 0.13f, 0.03f};

enum Text : uint8_t { under, on };

// Keys side by side: the first one's place, m.. from one to the next, and their texts. A * marks what is lit.
struct Row {
    PrintedPanel panel;
    ConsoleKey::Kind kind;
    Rect first;
    double step;
    Color face;
    Text text;
    std::string_view texts;
    double cap = 0;  // m
};

using enum PrintedPanel;
constexpr auto key = ConsoleKey::key, led = ConsoleKey::led, lamp = ConsoleKey::lamp,
               round = ConsoleKey::round, knob = ConsoleKey::knob;

// clang-format off
constexpr Row ROWS[] = {
//   panel        kind   x    y    w   h     step  face            text   texts                                     cap
    {nav_lights,  led,  {21,  44,  34, 26},  60,   KEY,            under, "*MAST FWD|*MAST AFT|*SIDE|*STERN",       0.012},
    {nav_lights,  led,  {21,  114, 34, 26},  60,   KEY,            under, "ANCHOR|NUC|RAM|DECK",                    0.010},

    {steering,    led,  {21,  44,  34, 26},  60,   KEY,            under, "HAND|*AUTO|NFU|TRACK",                   0.012},
    {steering,    lamp, {17,  114, 42, 22},  60,   DARK_GREEN,     under, "*PUMP 1|PUMP 2",                         0.006},
    {steering,    lamp, {137, 114, 42, 22},  60,   DARK_RED,       under, "OVERLOAD|PHASE",                         0.006},

    {main_engine, lamp, {17,  44,  42, 22},  60,   DARK_GREEN,     under, "*BRIDGE|ECR|LOCAL|*READY",               0.007},
    {main_engine, key,  {17,  108, 60, 38},  0,    RED,            under, "EMCY STOP",                              0.019},
    {main_engine, key,  {101, 114, 34, 26},  0,    AMBER.dark(.5), under, "OVERRIDE",                               0.010},
    {main_engine, key,  {161, 114, 34, 26},  0,    KEY,            under, "LIMIT",                                  0.010},
    {main_engine, key,  {211, 114, 30, 26},  0,    KEY,            under, "ACK",                                    0.010},

    {alarms,      key,  {14,  40,  52, 28},  58,   FIRE,           on,    "FIRE|BILGE|STEER|ME FAIL",               0.005},
    {alarms,      key,  {14,  76,  52, 28},  58,   FAULT,          on,    "GYRO|BNWAS|POWER|GPS",                   0.005},
    {alarms,      key,  {14,  112, 52, 28},  58,   FAULT,          on,    "AIS|ECDIS|NAVTEX|VDR",                   0.005},
    {alarms,      key,  {14,  152, 40, 20},  58,   KEY,            on,    "ACK|TEST|MUTE",                          0.005},

    {vhf,         key,  {154, 40,  22, 16},  30,   KEY,            on,    "1|2|3",                                  0.005},
    {vhf,         key,  {154, 64,  22, 16},  30,   KEY,            on,    "4|5|6",                                  0.005},
    {vhf,         key,  {154, 88,  22, 16},  30,   KEY,            on,    "7|8|9",                                  0.005},
    {vhf,         key,  {154, 112, 22, 16},  30,   KEY,            on,    "-|0|+",                                  0.005},
    {vhf,         key,  {16,  106, 56, 30},  0,    RED,            under, "DISTRESS",                               0.012},
    {vhf,         key,  {92,  110, 34, 22},  0,    KEY,            on,    "16/C",                                   0.005},
    {vhf,         knob, {170, 154, 11, 11},  52,   KEY,            under, "|"},

    {whistle,     round,{70,  96,  25, 25},  0,    AMBER,          under, "WHISTLE"},
    {whistle,     round,{182, 96,  25, 25},  0,    RED,            under, "GEN ALARM"},
    {whistle,     key,  {22,  150, 34, 18},  48,   KEY,            on,    "AUTO|FOG|MAN",                           0.005},

    {windows,     led,  {21,  44,  34, 26},  60,   KEY,            under, "WIPER 1|WIPER 2|WIPER 3|WASH",           0.012},
    {windows,     led,  {21,  114, 34, 26},  60,   KEY,            under, "*CVS P|*CVS S|HEAT|DEMIST",              0.010},

    {dimmer,      round,{58,  100, 28, 28},  0,    BLUE,           under, "*RESET"},
    {dimmer,      knob, {140, 76,  11, 11},  66,   KEY,            under, "PANEL|CONSOLE"},
    {dimmer,      knob, {140, 142, 11, 11},  66,   KEY,            under, "DECKHEAD|RADAR"},

    {radar_keys,  key,  {18,  38,  32, 20},  48,   KEY,            under, "RANGE-|RANGE+|EBL|VRM|GAIN|SEA|RAIN|ACK",           0.009},
    {radar_keys,  key,  {18,  82,  32, 20},  48,   KEY,            under, "TM/RM|N UP|TRAILS|VECT|AIS|ACQ|CANCEL|MENU",        0.009},

    {ecdis_keys,  key,  {20,  36,  28, 20},  36,   KEY,            on,    "Q|W|E|R|T|Y|U|I|O|P",                    0.0075},
    {ecdis_keys,  key,  {32,  64,  28, 20},  36,   KEY,            on,    "A|S|D|F|G|H|J|K|L",                      0.0075},
    {ecdis_keys,  key,  {44,  92,  28, 20},  36,   KEY,            on,    "Z|X|C|V|B|N|M",                          0.0075},
    {ecdis_keys,  key,  {300, 92,  60, 20},  0,    KEY,            on,    "ENTER",                                  0.0075},
};
// clang-format on

uint16_t watch_lamp(PrintedPanel p, std::string_view label)
{
    using namespace WatchLamp;
    static constexpr std::tuple<PrintedPanel, std::string_view, uint16_t> LAMPS[] = {
        {steering, "HAND", hand},
        {steering, "AUTO", autopilot},
        {steering, "NFU", WatchLamp::nfu},
        {steering, "PUMP 1", pump_1},
        {steering, "PUMP 2", pump_2},
        {steering, "OVERLOAD", overload},
        {nav_lights, "MAST FWD", masts},
        {nav_lights, "MAST AFT", masts},
        {nav_lights, "SIDE", sides},
        {nav_lights, "STERN", stern},
        {nav_lights, "ANCHOR", anchor},
        {nav_lights, "NUC", nuc},
        {main_engine, "BRIDGE", bridge_control},
        {main_engine, "READY", engine_ready},
    };
    for (auto& [panel, text, bit] : LAMPS)
        if (panel == p && text == label) return bit;
    return 0;
}

std::vector<ConsoleKey> all()
{
    std::vector<ConsoleKey> keys;
    for (const Row& row : ROWS) {
        ConsoleKey k{row.panel, row.kind, row.first, row.face, {}, {}, false, row.cap};
        std::string_view rest = row.texts;
        for (bool last = false; !last; k.at.x += row.step) {
            size_t end = rest.find('|');
            last = end == rest.npos;
            std::string_view text = rest.substr(0, end);
            if (!last) rest.remove_prefix(end + 1);
            k.lit = text.starts_with('*');
            if (k.lit) text.remove_prefix(1);
            k.watch = watch_lamp(row.panel, text);
            k.lit |= k.watch != 0;
            k.face = !k.lit || row.kind != lamp ? row.face : k.watch == WatchLamp::overload ? RED : GREEN;
            (row.text == under ? k.label : k.legend) = text;
            keys.push_back(k);
        }
    }
    return keys;
}

}

std::span<const ConsoleKey> console_keys()
{
    static const std::vector<ConsoleKey> keys = all();
    return keys;
}

Rect place_of(PrintedPanel p)
{
    int i = int(p);
    if (i < 8) return {256. * (i % 4), 192. * (i / 4), 256, 192};
    return {512. * (i - 8), 384, 512, 128};
}
