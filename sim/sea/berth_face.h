#pragma once
#include <glm/vec2.hpp>

using glm::dvec2;

// The face of a pier or quay where a ship can lie, in metres from the port's origin. On a pier it runs along
// a line 2 m outside it.
struct BerthFace {
    dvec2 root{0}, head{0}, centre{0}, normal{0};  // normal: unit vector off the face
    double hdg_in = 0, len = 0;                    // the heading of a ship that has entered from the head
    int pier = 0;                                  // 0: no berth of its own

    dvec2 along() const { return (head - root) / len; }
};
