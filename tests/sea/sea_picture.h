#pragma once
#include "engine/engine.h"
#include "scenes/sea/sea_scene.h"

// The sea alone, drawn without a display; its light as floats.
struct SeaPicture {
    std::unique_ptr<Engine> engine;
    Scene scene;
    std::unique_ptr<SeaScene> sea;
    View view;

    SeaPicture();

    // From straight above, x east and y north; the middle of the picture is `eye`.
    const std::vector<glm::vec4>& from_above(double time, glm::dvec3 eye, double fov = 40);
    // Level, in a direction in degrees true. Rows from below.
    const std::vector<glm::vec4>& ahead(double time, glm::dvec3 eye, double fov, double direction);

private:
    const std::vector<glm::vec4>& draw(double time, Pose, double fov);
    std::vector<glm::vec4> pixels;
};
