#pragma once
#include "scenes/ships/slipway.h"

// The bridge of a ship: an enclosed room that is the same on all of them, and wings as far as her sides.
// Draws walls, roof and wings on the slipway, hangs in the room and fills `model.bridge`.
//
//     wheelhouse(ship, house.bridge_y, house.front);   // the deck's height, z of the front windows' foot
//
// Her sidelights burn at the ends of its wings unless the builder hangs them elsewhere.
void wheelhouse(Slipway&, double bridge_y, double front, bool sidelights = true);

// m. In the room's frame the floor is y 0 and the front windows stand on z 0, looking toward -z.
namespace RoomSize {
constexpr double WIDTH = 23, DEPTH = 9, HEIGHT = 3.05;
constexpr double ROOF = 3.27;   // its upper side
constexpr double SIDE = 11.64;  // x of the outer face of its side walls
constexpr double EAVES = 12.5;  // x to which the roof juts out
constexpr double SILL = 1.15, HEAD = 2.75,
                 RAKE = 0.42;  // the head of the front glass stands forward of its sill
constexpr double PANE = 1.75;  // from mullion to mullion
}
