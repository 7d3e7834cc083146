#pragma once
#include "scenes/ships/detail/own_fittings.h"

// What the own ship has whatever her kind: read from her hull form and her house's figures when all else
// stands.
void hull_outfit(OwnFittings&);
void house_outfit(OwnFittings&);
void house_gear(OwnFittings&);  // doors, lamps, and what stands on the wheelhouse

// A man of 1.85 m in orange coveralls, who stands at the origin and looks toward -z. One with a radio speaks
// into it and wears a white helmet.
void rating(Batch&, bool radio);
