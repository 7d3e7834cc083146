#pragma once
#include "engine/render/gl_names.h"
#include "engine/scene/instances.h"

// What the scene's plain data becomes on the graphics processor. Frame thread only.
struct GpuTexture {
    gl::Texture name;
    glm::ivec2 size{0};
    unsigned version = 0;
};

struct GpuSurface {
    gl::VertexArray array;
    gl::Buffer vertices, indices;
    int count = 0;
    std::vector<Surface::Section> sections;
    unsigned seen = 0, order = 0;  // the frame that met it last, and as which
};

struct GpuMesh {
    std::vector<GpuSurface> surfaces;
    unsigned version = 0;
};

struct GpuInstances {
    gl::Buffer buffer;
    unsigned version = 0;
    Box places;
    float scale = 0;  // of the largest
};

// Each uploads what is new or has changed, and gives how many bytes that took.
size_t upload(Texture&);
size_t upload(Mesh&);
size_t upload(Instances&);

// Points the bound vertex array's instance attributes into the bound buffer.
void point_instances(size_t offset);
