#pragma once
#include "engine/render/programs.h"
#include "engine/scene/camera.h"
#include "engine/scene/environment.h"

// The sky behind the scene, and a small map of it that lights everything. After a change the map follows one
// face a frame.
class Sky {
public:
    void draw_behind(Programs&, const Environment&, const Camera&, double aspect, float depth);
    void update_map(Programs&, const Environment&, int size);  // before the frame's first pass
    void bind() const;

    bool at_once = false;  // all faces in the frame of the change: for pictures, which have no next frame

private:
    void draw(Programs&, const Environment&, glm::vec3 corner, glm::vec3 right, glm::vec3 up, bool for_map);

    gl::Texture map, ambient;
    gl::Framebuffer target;
    int size = 0, next_face = 6;
    float at_depth = 0;
    unsigned version = 0;
    MaterialPtr drawn;
    MaterialPtr plain;
};
