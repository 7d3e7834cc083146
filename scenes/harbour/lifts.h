#pragma once
#include "engine/scene/instances.h"

// Where a working crane's hook is: a function of the clock alone, so it stands still in a pause and hurries
// when time does.
struct Stroke {
    double out;     // 0 over the lorry, 1 over the ship
    double height;  // of the spreader's head, m over the water
};
Stroke stroke(double t, double phase);  // s

// Trolleys of container cranes with what hangs on them. Those of working cranes carry a box to the ship and
// back.
struct Lifts {
    enum Part { trolley, spreader, box, ropes, PARTS };

    struct Hook {
        Pose crane;
        double phase;    // s
        double station;  // z of the trolley at rest
        double run;      // m from there to the ship
        InstancesPtr parts[PARTS];

        void hang(double out, double height) const;
    };
    std::vector<Hook> hooks;

    void update(double t, glm::dvec3 eye);
};
