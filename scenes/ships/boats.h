#pragma once
#include "scenes/ships/slipway.h"

// A simple boat about its gunwale's middle, bow toward -z: closed with a steering cupola, or open. Drawn in
// the batch's key and colour.
void boat_hull(Batch&, double length, double beam, double height, bool canopy = true);

// A closed lifeboat in its davits on both sides; `at`: the middle of the starboard one's gunwale, 1.8 m over
// the deck on which the davits stand.
void davit_boats(Slipway&, glm::dvec3 at, double length);

// The own ship's enclosed lifeboat, 8.5 m long, about its gunwale's middle. Side 0: a free-fall boat of 9 m;
// else it hangs in davits that stand on a deck 2.3 m below, on that side of the ship.
void enclosed_boat(Slipway&, const Pose& frame, int side);
