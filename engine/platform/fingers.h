#pragma once
#include "engine/platform/input.h"
#include <vector>

// What hands do on a view: one finger drags it, two draw it apart or together. Is shown every event that
// nothing on the screen has taken, and of the others at least the ends: a finger may be lifted anywhere.
class Fingers {
public:
    struct Gesture {
        glm::dvec2 moved{0};  // by one finger
        double apart = 1;     // by two: their distance now to that before
    };
    Gesture follow(const Event&);
    void forget() { down.clear(); }
    size_t count() const { return down.size(); }

    double still = 8;  // units: two fingers nearer than that only tremble

private:
    struct Finger {
        int pointer;
        glm::dvec2 at;
    };
    std::vector<Finger> down;
};
