#pragma once
#include "engine/scene/camera.h"
#include "engine/scene/node.h"
#include "sim/signals/nav_lights.h"

// The lamps of a terminal: on its masts, under its cranes, and red ones where these end. They are seen as
// far, and glow in fog as much, as marks and ships do.
struct ShoreLamps {
    struct Kind {
        LinearColor colour;
        double range;  // nominal, nm
        double size;   // 1: as a ship's light
        std::vector<glm::dvec3> places;
    };
    std::vector<Kind> kinds;
    Node* node = nullptr;

    void update(const Camera&, double vis_nm, Daylight);
};
