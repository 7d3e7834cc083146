#pragma once
#include "scenes/ships/ship_view.h"

// The working lamps along the deck of a ship at anchor or alongside.
class DeckLights {
public:
    DeckLights(ShipView&, ShipType);
    void look_from(const Camera&, double vis_nm, Daylight);  // each frame while they burn
    void douse() { node.lamps.clear(), node.lights.clear(); }

private:
    Node& node;
    std::vector<dvec3> places;       // in the ship
    std::vector<PointLight> floods;  // what they cast on deck and cargo
};
