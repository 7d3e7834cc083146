#pragma once
#include "engine/scene/node.h"
#include <glm/vec3.hpp>
#include <map>
#include <vector>

struct HarbourLooks;
struct PortWorld;

// Groves in the woods that the hills are painted with: they give these their scale, and stand against the
// sky. They grow in squares of the map, made as the eye draws near and given up when it is far off; a square
// made again has the same trees.
struct Forest {
    static constexpr double SIDE = 3000;  // m, of a square
    static constexpr double PLOT = 20;    // m
    static constexpr int A_FRAME = 2;     // squares made in one

    struct Square {
        std::vector<uint32_t> slopes;  // triangles of the land
        Node* trees = nullptr;         // once made
    };
    std::map<std::pair<int, int>, Square> squares;  // east and north
    const PortWorld* port = nullptr;
    std::vector<float> hollows;              // of its ground
    std::vector<std::pair<int, int>> built;  // sorted places of PLOT m on which something else stands
    Node* root = nullptr;
    MeshPtr card;
    MaterialPtr leaves;
    TexturePtr patches;
    double end = 5500;  // m, as far as they are drawn

    void update(glm::dvec3 eye);
    void reach(double m);
};
