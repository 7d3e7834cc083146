#pragma once
#include "base/color.h"
#include "engine/scene/mesh_data.h"

// Small standard gear of the own ship. Each kind is modelled once, for all of its instances: metres, the foot
// at y = 0, what faces somewhere faces -z.
enum class SmallGear : uint8_t {
    bitt,
    panama,  // chock in the bulwark, about its middle
    roller,  // on its pedestal
    ufair,   // fairlead of four rollers
    vent,
    gooseneck,
    airpipe,
    hydrant,
    hosebox,
    flood,  // two floodlights on a bar
    cleat,  // holds a hatch cover down; about the coaming's top
    jack,   // lifts a hatch cover
    manhole,
    pv,     // pressure and vacuum valve
    valve,  // in a pipe along z, about its middle
    tankhatch,
    lifebuoy,  // about its middle
    lashrod,   // 1 m high, to be stretched
    reefer,    // sockets for cooled containers
    gps,
    whip,
    hoop,     // guards a ladder
    lantern,  // around a navigation light
    COUNT
};

struct SmallGearModel {
    MeshPtr full;
    MeshPtr light;  // from afar; null: the same
    float range;    // m
    bool shadow;
};

// All kinds, in their order. What is drawn in white takes the colour of the instance.
std::vector<SmallGearModel> small_gear();

constexpr float RANGE_NEAR = 450, RANGE_MID = 1200, RANGE_BIG = 3000;  // m

// What the own ship's gear is painted with, besides the Palette of all ships.
namespace GearPaint {
constexpr Color MACH_D{0.3f, 0.33f, 0.34f}, IRON{0.1f, 0.105f, 0.115f}, ROPE{0.8f, 0.74f, 0.56f},
    ROPE2{0.86f, 0.55f, 0.16f}, HYD{0.22f, 0.3f, 0.42f}, WHEEL{0.85f, 0.68f, 0.12f}, FIRE{0.7f, 0.08f, 0.06f},
    BRASS{0.72f, 0.58f, 0.26f}, CHROME{0.78f, 0.79f, 0.8f}, YELLOW_D{0.8f, 0.62f, 0.1f},
    DARK{0.12f, 0.125f, 0.13f}, STEEL{0.55f, 0.57f, 0.57f};
}
