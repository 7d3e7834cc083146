#pragma once
#include "scenes/kit/draw_plan.h"
#include "scenes/sea/sea_scene.h"
#include "scenes/ships/ship_view.h"
#include "scenes/world/camera.h"
#include "scenes/world/ropes.h"
#include "scenes/world/tug_engine.h"
#include "sim/simulation.h"

class Shelf;

// The two tugs that work beside the own ship, with their towlines, as the simulation has them.
class AssistingTugs {
public:
    AssistingTugs(Node& parent, Shelf&, Mixer&);
    struct Watcher {
        const Camera& camera;
        bool inside = true;  // the wheelhouse
        bool hears = true;
    };
    void update(const Simulation&, const HullForm& own, const OwnFrames&, const Watcher&, double now);
    void choose_models(const Camera&, int picture_height, const DrawPlan&);
    void enter_water(SeaScene&, double own_hdg, double own_kn) const;  // those that are there, and their wash

private:
    struct Boat {
        std::unique_ptr<ShipView> ship;  // null until she is first called
        double length = 0, hdg = 0;
        NavStatus status = NavStatus::underway;
        TugEngine engine;
    };
    void build(Boat&, double length, int seed);
    void light(Boat&, const Simulation&, TugPhase, const Camera&);
    double float_beside(Boat&, const Simulation&, Tugs::Which, double shell, const OwnFrames&, double now);

    Node& root;
    Shelf& shelf;
    std::array<Boat, 2> boats;
    double then = 0;  // s of the exercise, a frame ago
    Ropes towlines;
};
