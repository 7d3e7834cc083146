#pragma once
#include "engine/sound/mixer.h"
#include "scenes/sea/prop_wash.h"
#include "scenes/ships/hull_form.h"

// A tug's diesel: a loop without a step.
Stream tug_diesel();

// m that water thrown at a ship runs until it meets her hull. `ship`: her model in the world.
double free_run(const HullForm&, const Pose& ship, glm::dvec3 from, glm::dvec3 along);

// What one hears and sees of a tug's engines: a sound that stands where she is, and the water they throw.
class TugEngine {
public:
    explicit TugEngine(Mixer&);

    struct Work {
        Pose tug;
        double length = 28, thrust = 0;    // m; -1 to 1, astern below 0
        std::optional<glm::dvec3> toward;  // the chock that she pulls at
    };
    void drive(const Work&, const HullForm&, const Pose& ship, double span);
    void idle(double span);                  // she is gone: her wash fades
    void sound(double thrust, bool inside);  // inside: the ear is in the wheelhouse
    void silence() { voice->stop(); }

    WaterJet jet;

private:
    Voice voice;
};
