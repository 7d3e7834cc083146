#pragma once
#include "engine/scene/node.h"
#include "scenes/ships/ship_model.h"

// Exhaust over the own ship's funnel while her engine turns: one draw.
class FunnelHaze {
public:
    FunnelHaze(Node& parent, const ShipModel&, TexturePtr noise);

    struct Air {
        Pose ship;
        glm::dvec3 past{0};  // m/s of the wind past her, in the world
        double time = 0;     // s
        double load = 0;     // 0 to 1
        bool night = false;
    };
    void update(const Air&, bool shown);

private:
    Node& node;
    MaterialPtr look;
    glm::dvec3 mouth;  // of the pipe, in her
};
