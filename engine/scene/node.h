#pragma once
#include "engine/scene/instances.h"
#include "engine/scene/lights.h"
#include <string>
#include <string_view>

// A place in the scene with what is drawn there. The tree is passive: nothing in it moves by itself. A parent
// owns its children.
//
//     Node& hull = ship.add("Hull", mesh(std::move(data)));
//     hull.range = {.end = 1500};
struct Node {
    // Vanishes beyond `end` x 1.08 and returns within `end` x 0.92, measured to the nearest point of its
    // bounds.
    struct Range {
        float end = 0;   // m, 0: always drawn
        float fade = 0;  // m before `end` over which each instance dissolves by itself
    };

    std::string name;
    Pose pose;            // within the parent
    bool visible = true;  // with all below it
    bool free = false;    // stands in the world, not in its parent
    bool casts_shadow = true;
    bool only_shadow = false;  // a simple shape that casts or hides in place of finer ones
    uint8_t seen_from = 0;     // a bit of its surfaces' sections: only those are in the picture; 0: all
    bool hides_much = false;   // its depth is drawn before all else, so that nothing behind it is lit in vain

    MeshPtr mesh;
    InstancesPtr instances;  // null: the mesh once
    MaterialPtr material;    // instead of the mesh's own
    std::vector<MaterialPtr>
        overrides;  // a surface each, instead of all others; null entries override nothing
    Range range;
    std::vector<Lamp> lamps;
    std::vector<PointLight> lights;

    explicit Node(std::string name = "");
    Node(const Node&) = delete;
    ~Node();

    Node& add(std::string child_name, MeshPtr = nullptr);
    Node& add(std::unique_ptr<Node>);   // the last child from now on
    std::unique_ptr<Node> take(Node&);  // out of the tree, to be added elsewhere; null if no child of this
    void clear();
    const std::vector<std::unique_ptr<Node>>& children() const { return children_; }
    Node* parent() const { return parent_; }
    Node* find(std::string_view path);  // "Structure", "RadarMast/Scanner"; null if there is none

    Material* surface_material(size_t surface) const;  // what counts: override, own, the mesh's; or null
    Pose world() const;  // for one node now and then; the renderer goes down the tree
    Box bounds() const;  // of its own and all below, in its own frame

    bool in_range = true;  // the renderer's

private:
    Node* parent_ = nullptr;
    std::vector<std::unique_ptr<Node>> children_;
};
