#pragma once
#include "engine/engine.h"
#include "engine/scene/scene.h"
#include "scenes/sea/sky_rig.h"

// The sky alone, drawn without a display; its light as floats.
struct SkyPicture {
    std::unique_ptr<Engine> engine;
    Scene scene;
    SkyRig rig;
    View view;

    SkyPicture();
    void apply(const SkyState&, glm::dvec3 eye = {0, 20, 0});

    const std::vector<glm::vec4>& draw(glm::dmat3 basis, double fov);
    dvec3 look(dvec3 direction);
    const std::vector<glm::vec4>& above() { return draw(turn_x(1.5707963), 60); }
    double brightest_off(dvec3 direction);  // from this direction, in pixels of 0.0125 degrees

private:
    std::vector<glm::vec4> pixels;
};
