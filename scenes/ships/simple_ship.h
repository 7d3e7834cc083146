#pragma once
#include "engine/scene/node.h"
#include "scenes/ships/roles.h"
#include "scenes/ships/ship_model.h"
#include <string_view>

// Ships of plain boxes and cylinders over a hull of their own, each body a node: for trying things out.
namespace ShipBuilder {

struct SimpleShip {
    std::unique_ptr<Node> node;
    std::optional<Wheelhouse> bridge;
};

SimpleShip bulk_carrier(
    const ShipLooks&, double L, double B, double d, std::string_view name_text = "TARNE STAR");
SimpleShip container_ship(double L, double B, double d, unsigned seed = 3);
std::unique_ptr<Node> wheelhouse_interior(double B, glm::dvec3 eye, double front_z);

MaterialPtr mat(Color, double rough = 0.55, double metal = 0, Color emit = BLACK, double emit_e = 0);
Node& box(Node& parent, glm::dvec3 size, glm::dvec3 pos, MaterialPtr);
Node& cyl(Node& parent, double r_top, double r_bot, double height, glm::dvec3 pos, MaterialPtr);
MeshPtr hull_mesh(double L, double B, double D, double d, double cb, const MaterialPtr& top,
    const MaterialPtr& bottom, const MaterialPtr& deck);

}
