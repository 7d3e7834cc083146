#pragma once
#include "scenes/ships/ship_view.h"
#include "scenes/world/camera.h"
#include "scenes/world/ropes.h"
#include "sim/simulation.h"

// What holds the own ship: her mooring lines, and the cable of the anchor that is down.
class OwnLines {
public:
    OwnLines(Node& parent, const MaterialPtr& thin);
    void update(const Simulation&, ShipView& own, const OwnFrames&);

private:
    void moor(const Simulation&, const HullForm&, const Pose& ship);
    void anchor(const Anchor&, ShipView&, const Pose& at);

    Ropes lines, cable;
};
