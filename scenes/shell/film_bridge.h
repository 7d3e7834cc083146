#pragma once
#include "scenes/instruments/displays.h"
#include "scenes/instruments/page.h"
#include "sim/simulation.h"

// What the wheelhouse's displays showed when it happened. The track knows where the ships were, so the radar
// watches them go by once more: it knows no other ship before it has plotted her for minutes.
class FilmBridge {
public:
    FilmBridge(const Simulation&, std::shared_ptr<const TrackRecorder>);

    // `own` as the film has her at that time of the run; `end`: what they show since the run is over. `clock`
    // turns the antenna.
    Picture show(double time, double clock, const ShipPose& own, const Picture& end);

private:
    void read(double time, const ShipPose& own, const Readings& end);
    void place_ships(double time);
    void watch(double until, const Picture& end);

    const Simulation& sim;
    std::shared_ptr<const TrackRecorder> track;
    Readings now;
    Contacts ships;
    Arpa arpa;
    BridgeDisplays kept;
    bool begun = false;
};
