#pragma once
#include "scenes/ships/slipway.h"

// Moving parts on the own ship, still ones on all others.
void rudder_and_propeller(Slipway&);
