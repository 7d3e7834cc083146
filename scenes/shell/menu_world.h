#pragma once
#include "engine/platform/fingers.h"
#include "scenes/world/world.h"

// The orbiting eye behind the menu.
struct OrbitShot {
    double yaw = 0, pitch = 0;  // degrees; yaw in the ship's frame: 180 right ahead, 270 on the port beam
    double dist = 0;            // m
    dvec2 shift{0, 0};          // m, sideways and up
};

// The own ship, so far off that she fits into the part of the view that the menu leaves free at any moment of
// the orbit. `wide`: 0 with the menu, 1 in cinema.
struct ShipSize {
    double L, B;  // m
    bool boxes;   // containers on deck
};
OrbitShot frame_ship(const ShipSize&, double yaw, double pitch, double aspect, double wide);
std::vector<glm::dvec3> outline(const ShipSize&);  // x to starboard, y up from 12 m above the sea, z aft

// How the orbit goes: yaw and pitch by its phase in radians.
dvec2 orbit_at(double phase);

struct Seascape {
    std::string_view name;
    TimeOfDay tod;
    int bf;
    double wind_rel;      // degrees off the bow
    double minutes;       // the sky's clock, ahead
    bool filled = false;  // the last light, brightened
};
constexpr Seascape SEASCAPES[] = {
    {"DUSK", TimeOfDay::dusk, 4, 0, -16},
    {"DAYLIGHT", TimeOfDay::day, 3, 0, 0},
    {"HIGH SEAS", TimeOfDay::day, 7, 18, 0},
    {"BLUE HOUR", TimeOfDay::dusk, 3, 0, 18, true},
};

// The sea behind the menu: a circling camera, and in cinema the trainee's hand on it.
class MenuWorld {
public:
    void enter(World&, int seascape);
    void frame(World&, double dt, dvec2 view, bool saver);  // before the world's own

    bool cinema = false;
    void set_cinema(bool);
    bool event(const Event&, dvec2 view);  // in cinema; true: that was the way back to the menu

private:
    void zoom(double by);

    double clock = 0;  // s
    double wide = 0;   // 0 menu, 1 cinema
    double yaw = 0, pitch = 0;
    double lens = 1, lens_goal = 1;  // up to 2.5
    double hold = 0;                 // s for which the orbit waits after a gesture
    Fingers fingers;
    dvec2 origin{0, 0};
    bool dragged = false;
};
