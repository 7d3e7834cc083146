#pragma once
#include "scenes/ships/slipway.h"

// Builds any ship that the simulation knows, on any thread.
//
//     ShipLooks looks(folders.data);
//     ShipModel coaster = build_ship(looks, traffic_ship(ShipType::coaster, 85, seed));
ShipModel build_ship(const ShipLooks&, const ShipOrder&);

// For small pictures: her larger parts get `light` meshes, without softened edges and with half the segments.
void lighten(ShipModel&, const ShipLooks&, ShipOrder);

// With the dimensions of her type at that length.
ShipOrder traffic_ship(ShipType, double L, unsigned seed = 0);

// The trainee's, named. In ballast she is the same ship with less on deck; who shows her floats her higher.
ShipOrder own_ship(const HullRecord&);

// Where house and funnel of a container ship begin and end: m aft of her middle.
glm::dvec2 container_house(double L);

// A row a kind: her builder draws on the slipway and places all gear through `gear`.
struct Fittings;
using BuildShip = void (*)(Slipway& ship, Fittings& gear);
BuildShip builder_of(ShipType);  // null: a barge, who comes with her tow

void bulk_carrier(Slipway&, Fittings&);
void container_ship(Slipway&, Fittings&);
void general_cargo(Slipway&, Fittings&);
void coaster(Slipway&, Fittings&);
void trawler(Slipway&, Fittings&);
void seiner(Slipway&, Fittings&);
void tug(Slipway&, Fittings&);
void pilot_boat(Slipway&, Fittings&);
void yacht(Slipway&, Fittings&);
void banca(Slipway&, Fittings&);
void car_carrier(Slipway&, Fittings&);
void lng_carrier(Slipway&, Fittings&);
void moss_carrier(Slipway&, Fittings&);
void lpg_carrier(Slipway&, Fittings&);
void ropax(Slipway&, Fittings&);
void supply_vessel(Slipway&, Fittings&);
