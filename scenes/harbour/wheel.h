#pragma once
#include "engine/scene/camera.h"
#include "engine/scene/node.h"
#include "sim/signals/nav_lights.h"

struct Yard;

// The rim of an observation wheel with its cabins: it turns once in half an hour, and is lit by night.
struct Wheel {
    static constexpr double HUB = 90, RADIUS = 75;  // m

    Wheel() = default;
    Wheel(Yard&, const Pose& hub);  // its axle along z

    const glm::dvec3* hub() const { return rim ? &rim->pose.position : nullptr; }
    void update(double time, const Camera&, Daylight) const;

private:
    Node* rim = nullptr;  // null where there is none
    glm::dmat3 stands{1};
};
