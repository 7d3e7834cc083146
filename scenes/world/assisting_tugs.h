#pragma once
#include "scenes/sea/sea_scene.h"
#include "scenes/world/camera.h"
#include "scenes/world/ropes.h"
#include "scenes/world/shelf.h"
#include "sim/simulation.h"

// The two tugs that work beside the own ship, with their towlines, as the simulation has them.
class AssistingTugs {
public:
    AssistingTugs(Node& parent, Shelf&);
    void update(const Simulation&, const HullForm& own, const OwnFrames&, const Camera&, double now);
    void choose_models(const Camera&, int picture_height, double far_pixel);
    void enter_water(std::vector<ShipInWater>&, double own_hdg, double own_kn) const;  // those that are there

private:
    struct Boat {
        std::unique_ptr<ShipView> ship;  // null until she is first called
        double length = 0, hdg = 0;
        NavStatus status = NavStatus::underway;
    };
    void build(Boat&, double length, int seed);
    double float_beside(Boat&, const Simulation&, Tugs::Which, double shell, const OwnFrames&, double now);

    Node& root;
    Shelf& shelf;
    std::array<Boat, 2> boats;
    Ropes towlines;
};
