#pragma once
#include "base/color.h"
#include "engine/scene/instances.h"

// Many small equal parts in one draw: panes, stiffeners, rungs, containers.
//
//     Inst panes;
//     panes.window({3, 22.4, 61.2}, {1.1, 1, 0.06}, false);
//     Node& windows = ship.add("Windows", unit_box());
//     windows.instances = panes.instances(), windows.material = window_material;
struct Inst {
    static constexpr Color GLASS{0.035f, 0.05f, 0.065f};

    std::vector<Instance> list;

    void box(glm::dvec3 center, glm::dvec3 size, Color c,
        const glm::dmat3& basis = glm::dmat3(1));  // of unit_box()
    void add(const Pose& t, Color c);

    // A pane with the lamp behind it as the instance's data: red, green, blue and intensity. The same place
    // always has the same lamp; what looks ahead stays dark.
    void window(glm::dvec3 center, glm::dvec3 size, bool faces_forward);

    InstancesPtr instances() const;
};

// A cube of 1 m about the origin, one for all who use it, so that their boxes merge into one draw.
MeshPtr unit_box();
