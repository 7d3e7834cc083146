#pragma once
#include "base/sim_math.h"
#include "sim/terms/terms.h"
#include <glm/vec3.hpp>
#include <string>

using glm::dvec3;

// Navigation lights as an observer sees them: sectors, ranges and what air and daylight leave of them.
// Ship models: metres, y up, bow toward -z, starboard toward +x. Relative bearings: + = starboard.

enum class LightColour { white, green, red, yellow };

inline constexpr Words<LightColour> LIGHT_COLOUR{{"white", "green", "red", "yellow"}};

enum class LightArc { mast_fwd, mast_aft, side_stbd, side_port, stern, all_round, tow };

inline constexpr Words<LightArc> LIGHT_ARC{
    {"MastFwd", "MastAft", "SideStbd", "SidePort", "Stern", "AllRound", "TowLight"}};

struct Light {
    std::string name;
    LightArc arc = LightArc::all_round;
    LightColour colour = LightColour::white;
    dvec3 pos{};       // in the ship model, m
    double range = 3;  // nominal, nm
};

struct LightSector {
    LightColour colour;
    double centre;      // degrees from the bow
    double half_width;  // degrees
    double range;       // nm, on a ship of 50 m and more
};

// What an eye sees of one light.
struct LightView {
    double rel = 0;   // bearing of the eye from the ship's head
    double elev = 0;  // degrees, + = the eye is above the light
    double dist_nm = 0;
    double sector = 0;  // 0..1, sector and vertical angle
    double q = 0;       // illuminance over what can just be seen
    double core = 0;    // brightness of the lamp, 0..1
    double halo = 0;    // strength of its glow in the air
    double halo_size = 1;
};

// By how much daylight outshines lights: one must be so many times brighter than by night to be seen.
struct Daylight {
    double over = 1;

    Daylight(TimeOfDay);
    explicit Daylight(double sun_up);  // degrees; passes from each hour to the next without a step

    bool night() const { return over <= 1; }
    // One of these, as the hour has it, or what lies between them.
    double pick(double by_day, double at_dusk, double by_night) const;
    double lamps() const { return pick(0, 0.6, 1); }  // how brightly those ashore seem to burn
};

namespace NavLights {

LightSector spec(LightArc arc);

double sector(LightArc arc, double rel);  // 0..1, fading at the edges
double vertical(double elev);             // 0..1
double intensity_cd(double range_nm);     // candela of a light of that nominal range

// Ranges and visibilities are in nm; these are 0 or less in clear air. `seen` is 1 when the light is just
// seen. `gathered`: how many times more of it reaches the eye through glasses.
double seen(double range_nm, double dist_nm, double vis_nm, Daylight = TimeOfDay::night);
double luminous_range(double range_nm, double vis_nm, Daylight = TimeOfDay::night, double gathered = 1);
double brightness(double q);                      // 0..1
double fog_depth(double dist_nm, double vis_nm);  // optical depth of the fog on that way

// A light at `at` on a ship heading `hdg`, seen by `eye`: world metres, x east, y up, -z north.
LightView observe(
    const Light& light, dvec3 at, double hdg, dvec3 eye, double vis_nm, Daylight, double gathered = 1);
}
