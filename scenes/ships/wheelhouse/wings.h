#pragma once
#include <glm/vec3.hpp>

struct Slipway;
struct Batch;

// The open decks from the wheelhouse to the ship's sides. The slipway's batches stand in the room's frame.
void wings(Slipway&, bool sidelights);

// Where her starboard sidelight burns, in the room's frame, and a lantern around it. side: 1 starboard, -1
// port.
glm::dvec3 sidelight_place(double beam);
void sidelight(Batch&, glm::dvec3 at, double side);
