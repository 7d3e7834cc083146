#pragma once
#include "engine/scene/camera.h"
#include "engine/scene/node.h"

// The rain that falls round the eye: one draw, moved by its program alone.
class Rainfall {
public:
    explicit Rainfall(Node& parent);

    struct Air {
        glm::dvec3 wind{0}, ship{0};  // m/s, in the world
        double rain = 0;              // 0 to 1, where she is
        Pose room;                    // of the wheelhouse, under whose roof it stays dry
    };
    void update(double span, const Air&, const Camera&, int detail);  // 0 to 2; 0: none is drawn

private:
    Node& node;
    MaterialPtr drops;
    glm::dvec3 way{0};  // m that the drops have come
};
