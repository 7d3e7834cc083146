#pragma once
#include "engine/scene/node.h"
#include <functional>

// Ropes, wires and cables of one kind: straight pieces between points that are told anew each frame.
//
//     Ropes wire(scene.root, looks.line, {.count = 1, .parts = 12, .radius = 0.09});
//     wire.begin(tug);                    // near which they hang
//     wire.hang(0, stern, bridle, sag);   // or wire.hide(0);
//     wire.done();
class Ropes {
public:
    struct Kind {
        int count = 1, parts = 10;  // pieces a rope
        double radius = 0.1;        // m
        Color color = WHITE;
        float range = 2500;  // m
    };
    Ropes(Node& parent, const MaterialPtr& thin, const Kind&);  // ShipLooks::line
    ~Ropes();
    Ropes(const Ropes&) = delete;

    void begin(glm::dvec3 near);
    using Clear = std::function<glm::dvec3(glm::dvec3)>;  // where it lies instead of in water or steel
    void hang(int rope, glm::dvec3 from, glm::dvec3 to, double sag, const Clear& = {});
    void hide(int rope);
    void done();

private:
    Node& node;
    Kind kind;
    glm::dvec3 origin{0};
};
