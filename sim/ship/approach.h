#pragma once
#include <glm/vec2.hpp>

using glm::dvec2;

// How close two ships come if both hold course and speed.
struct Approach {
    double cpa = 0;   // nm; the present range once they have passed
    double tcpa = 0;  // min; negative once they have passed, 0 when they don't move against each other
};

// Positions in nm, velocities over the ground in kn. The same numbers from either ship.
Approach cpa_between(dvec2 pos_a, dvec2 vel_a, dvec2 pos_b, dvec2 vel_b);
