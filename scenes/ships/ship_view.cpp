#include "scenes/ships/ship_view.h"

ShipView::ShipView(Node& parent, std::shared_ptr<const ShipTemplate> s)
    : node(parent.add("Ship"))
    , ship(std::move(s))
    , near(node.add("Near"))
    , far(node.add("Far"))
{
    fill(near, ship->near);
    fill(far, ship->far);
    show_far(false);
}

ShipView::~ShipView()
{
    node.parent()->take(node);
}

void ShipView::fill(Node& to, const ShipModel& m)
{
    for (const ShipPart& p : m.parts) {
        Node& n = to.add("Part", p.mesh);
        n.pose = p.pivot, n.instances = p.instances, n.material = p.material;
        n.range.end = p.range, n.casts_shadow = p.shadow;
    }
}

void ShipView::place(const Pose& pose, double scale)
{
    node.pose = {pose.basis * scale, pose.position};
}

void ShipView::show_far(bool on)
{
    on = on && !ship->far.parts.empty();
    near.visible = !on, far.visible = on;
}

void ShipView::stretch_ranges(double by)
{
    for (size_t i = 0; i < ship->near.parts.size(); ++i)
        near.children()[i]->range.end = ship->near.parts[i].range * float(by);
}

Node* ShipView::part(PartId id, int nth)
{
    for (size_t i = 0; i < ship->near.parts.size(); ++i)
        if (ship->near.parts[i].id == id && nth-- == 0) return near.children()[i].get();
    return nullptr;
}
