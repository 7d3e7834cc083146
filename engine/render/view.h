#pragma once
#include "engine/render/gl_names.h"
#include "engine/scene/camera.h"
#include <glm/vec2.hpp>
#include <vector>

// How much trouble the renderer takes.
struct ViewQuality {
    double scale = 1;              // pixels of the 3D picture for one of the view
    int samples = 0;               // 0, 2 or 4 for each pixel
    bool smooth = true;            // edges, afterwards; cheaper than samples
    int cascades = 4;              // of the sun's shadows: 2 or 4
    bool plain_shadows = false;    // one map for all of the distance: coarse, and drawn once
    double shadow_distance = 600;  // m
    int shadow_atlas = 4096;       // pixels; 0: no shadows
    bool occlusion = false;        // corners darken a little
    bool glow = true;              // where the environment asks for it
    int sky_map = 128;             // pixels a side of what lights the scene
    bool plain = false;            // programs leave out what few see and all pay for
    bool operator==(const ViewQuality&) const = default;
};

// A picture of the scene with its own camera: the window's, or a second one. 2D is drawn over it into
// `picture`.
struct View {
    Camera camera;
    glm::ivec2 size{1280, 720};
    ViewQuality quality;

    gl::Texture texture;  // RGBA8, in sRGB
    gl::Framebuffer picture;

    // The renderer's own.
    struct Layer {
        gl::Texture texture;
        gl::Framebuffer picture;
        glm::ivec2 size{0};
    };
    struct Targets {
        glm::ivec2 full{0}, size{0};
        int samples = -1;
        bool occlusion = false, glow = false;
        gl::Texture light, depth;
        gl::Renderbuffer many_light, many_depth;
        gl::Framebuffer drawn, resolved;
        Layer plain, smooth, corners;
        std::vector<Layer> shine;  // each half as large as the one before
    } targets;
};
