#pragma once
#include "base/options.h"
#include "scenes/world/hud.h"
#include "scenes/world/world.h"

// What the command line asks of an exercise: where it starts, how she sails, and whence it is seen.
struct WorldArguments {
    std::string vessel = "bulk", condition = "loaded";
    int scenario = 0;
    std::string cam = "BRIDGE", tod, quality;
    std::optional<double> bf, wind, yaw, pitch, oyaw, opitch, odist, rudder, res3d;
    std::string swell, pos, wing, ofocus, wx, wiper, tele, anchor, tugs, place, showcase;
    LineUp row;
    bool bino = false, hand = false, freeze = false, nohud = false, track = false, bench = false,
         gyro = false, collide = false;
    std::string layout, dialog, radarcfg, sight;
    bool radarview = false, ecdis = false, focused = false;
    bool flash = false, cv = false, greenwater = false;
    std::optional<double> dial, bearings, splash;
    double advance = 0, heave = 0, skytime = 0, speed = 1, spin = 0;

    std::vector<Option> options();

    OwnShipChoice ship() const;
    std::string start(
        World&, const ScenarioRecord&, std::shared_ptr<const PortWorld>) const;  // empty, or what is wrong
    std::string sail(World&, Hud&) const;  // then: up to the first picture, with the radar set

private:
    Outlook look(Outlook, Outlook::From, const std::vector<double>& focus) const;
};

// From the wing, so many bearings of the first other ship, a minute apart; leaves the sight on her.
void take_bearings(World&, Hud&, int count);

// From the wing, through the glasses: aims at a body and takes its height. Empty, or what is wrong.
std::string take_sight(World&, Hud&, const std::string& of);
