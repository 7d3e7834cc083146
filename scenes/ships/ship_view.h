#pragma once
#include "engine/scene/node.h"
#include "scenes/ships/ship_model.h"

// A built ship that any number of copies can show; they share her meshes.
struct ShipTemplate {
    ShipModel near, far;
};

// One ship in the scene.
//
//     ShipView view(scene.root, ship);   // shared_ptr<const ShipTemplate>
//     view.place(pose, length / ship->near.hull.L);
//     view.part(PartId::rudder)->pose.basis = turn_y(angle);
class ShipView {
public:
    ShipView(Node& parent, std::shared_ptr<const ShipTemplate>);
    ~ShipView();
    ShipView(const ShipView&) = delete;

    void place(const Pose&, double scale = 1);
    void show_far(bool);          // the model for a ship of a few pixels
    void stretch_ranges(double);  // 8 under binoculars

    Node* part(PartId, int nth = 0);  // to turn or slide it about its pivot; null if she has none
    const ShipModel& model() const { return ship->near; }
    Node& node;  // her frame, scaled; unscaled things stand beside it

private:
    void fill(Node&, const ShipModel&);
    std::shared_ptr<const ShipTemplate> ship;
    Node &near, &far;
};
