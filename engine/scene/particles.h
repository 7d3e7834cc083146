#pragma once
#include "base/random.h"
#include "engine/scene/node.h"

// Drops, smoke, splashes: cards that fly by themselves through the world. What is constant of a kind:
struct ParticleKind {
    int count = 40;
    double life = 1.6;  // s
    glm::vec3 box{0};   // they begin within these half sides …
    float radius = 0;   // … or this ball
    glm::vec3 direction{0, 1, 0};
    float spread = 0;                  // degrees off it
    float slow = 1, fast = 1;          // m/s at the start
    float small = 1, large = 1;        // times the card
    float size_from = 1, size_to = 1;  // over the life
    float alpha_from = 1, alpha_to = 1;
    float at_once
        = 0;  // share of a burst that starts together, the rest follows within a life; 0: an even stream
};

// The material says how a card looks and whether it turns toward the eye.
//
//     Particles splash(scene.root, kind, card, material);
//     splash.place = anchor, splash.burst();
//     splash.step(dt);  // every frame
class Particles {
public:
    Particles(Node& parent, const ParticleKind&, MeshPtr card, MaterialPtr, uint64_t seed = 1);

    glm::dvec3 place{0};                  // in the world
    glm::vec3 acceleration{0, -9.8f, 0};  // m/s²
    int count;                            // fewer than the kind's, at will
    bool emitting = false;                // a stream

    void burst();
    void clear();
    void step(double dt);  // scaled by the caller as its time runs
    bool any() const { return node.visible; }

    Node& node;

private:
    struct One {
        glm::dvec3 at{0};
        glm::vec3 speed{0};
        float size = 0, age = 1e9f;
    };
    void start(One&);

    const ParticleKind kind;
    Random random;
    std::vector<One> all;
    double due = 0;      // starts that a stream owes
    double to_come = 0;  // of a burst
};
