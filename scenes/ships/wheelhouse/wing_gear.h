#pragma once
#include "scenes/ships/slipway.h"

// What stands on a bridge wing; points are on its deck, but for the buoy's middle and the searchlight's foot.
// The displays among it are noted in the model's bridge.
void pelorus(Slipway&, glm::dvec3 at);
void wing_console(Slipway&, glm::dvec3 at);
void searchlight(Batch&, glm::dvec3 at);
void lifebuoy(Batch&, glm::dvec3 at);
