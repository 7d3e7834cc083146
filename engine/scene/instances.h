#pragma once
#include "engine/scene/mesh_data.h"
#include <optional>

struct Instance {
    glm::mat4x3 transform{1};     // columns: the three axes, then the place; relative to the node
    glm::vec4 data{0};            // free for the program, may exceed 1
    uint32_t color = 0xffffffff;  // rgba8()
};

// Many copies of a node's mesh in one draw. Several nodes may share one list, also with different meshes.
struct Instances {
    std::vector<Instance> list;
    int drawn = -1;             // how many of them, from the first; -1: all
    std::optional<Box> bounds;  // fixed, for instances that move; else around all
    unsigned version = 0;
    bool loose = false;  // short lists with `bounds`: those of the same mesh and material become one draw

    // Rewrites one; for many, write the list and add 1 to the version.
    void set(size_t i, const Instance& one) { list[i] = one, ++version; }

    std::shared_ptr<struct GpuInstances> gpu;  // the renderer's
};

using InstancesPtr = std::shared_ptr<Instances>;
