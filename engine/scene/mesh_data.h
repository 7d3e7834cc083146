#pragma once
#include "engine/scene/material.h"
#include "engine/scene/pose.h"
#include <cstdint>
#include <span>

// Front faces run clockwise as the viewer sees them; back faces are not drawn unless the material is
// two-sided.
struct Vertex {
    glm::vec3 position{0}, normal{0, 1, 0};
    glm::vec2 uv{0};              // may carry metres
    glm::vec2 uv2{0};             // free for the program
    uint32_t color = 0xffffffff;  // rgba8()
    uint8_t role = 0;             // free for the program: which part of a ship this is
};

struct Surface {
    // Triangles that stand together and are seen from the same places, after those of the section before.
    struct Section {
        Box bounds;
        uint32_t end = 0;      // of their indices
        uint8_t places = 255;  // a bit each
    };

    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;  // three a triangle
    MaterialPtr material;           // null: the node's
    std::vector<Section> sections;  // of which only those in view are drawn; none: the whole
};

// A mesh as plain data, made on any thread. An empty one is legal and draws nothing.
struct MeshData {
    std::vector<Surface> surfaces;
    float margin = 0;   // m that its program may move a vertex beyond the mesh's bounds
    bool keep = false;  // stays readable after the upload

    Surface& surface(MaterialPtr = nullptr);  // one more
};

// Cuts what is long in sections along an axis, so that what is behind the eye needn't be drawn. `places`:
// where eyes stand that see no more of it than what faces them.
void cut(MeshData&, int axis, std::span<const std::vector<glm::vec3>> places = {});

// A mesh ready to be shown by any number of nodes.
//
//     node.mesh = mesh(std::move(data));
struct Mesh {
    MeshData data;  // without vertices and indices once uploaded, unless `keep`
    Box bounds;
    size_t triangles = 0;
    unsigned version = 0;  // add 1 after writing the data, every frame if need be (with `keep`)

    std::shared_ptr<struct GpuMesh> gpu;  // the renderer's

    explicit Mesh(MeshData);
};

using MeshPtr = std::shared_ptr<Mesh>;

MeshPtr mesh(MeshData);
