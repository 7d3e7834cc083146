#pragma once
#include "scenes/ships/detail/crew.h"
#include "scenes/ships/detail/own_fittings.h"

// What the own ship has whatever her kind: read from her hull form and her house's figures when all else
// stands.
void hull_outfit(OwnFittings&);
void house_outfit(OwnFittings&);
void house_gear(OwnFittings&);  // doors, lamps, and what stands on the wheelhouse
