#pragma once
#include "scenes/ships/slipway.h"

// What is painted on a ship.

// A numeral from 1 to 7 on a hatch cover, to be read from the bridge.
void hold_number(Batch&, glm::dvec3 centre, int number);
