#pragma once
#include "engine/mesh/batch.h"
#include "engine/mesh/inst.h"
#include "scenes/harbour/harbour.h"

// What the steps of building a harbour share. Each fills its own part.
struct Yard {
    const HarbourLooks& looks;
    const PortWorld& port;
    Node& root;
    Batch structures;  // breakwaters, piers, tanks
    Inst armour, blocks;

    dvec3 at(dvec2 m, double y = 0) const { return {m.x, y, -m.y}; }
};

void build_land(Yard&);
void build_surf(Yard&);
void build_breakwater(Yard&, const Breakwater&);
void build_tank(Yard&, const Tank&);
void build_piers(Yard&);
void build_city(Yard&);
std::vector<PortMark> build_marks(Yard&);

void buoy_body(Batch&, MarkKind, std::string_view col);
double light_tower(Batch&, double h, LightColour);  // the lamp's height
void range_tower(Batch&, double h, glm::dvec3 facing);
