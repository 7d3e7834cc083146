#pragma once
#include "engine/render/frustum.h"
#include "engine/render/gl_names.h"
#include "engine/render/view.h"
#include "engine/scene/environment.h"

// The sun's shadows: 2 or 4 slices of what the camera sees, side by side in one texture.
struct Shadows {
    int cascades = 0;                // 0: none this frame
    std::array<glm::mat4, 4> clip;   // from positions relative to the eye to the slice's own picture
    std::array<glm::mat4, 4> atlas;  // and to the texture
    std::array<float, 4> far{};
    std::array<Frustum, 4> seen;

    void place(const View&, const DirectLight& sun, DepthRange);
    void begin(int cascade) const;  // binds its part of the texture
    void bind() const;

private:
    int size = 0;
    gl::Texture texture;
    gl::Framebuffer target;
};
