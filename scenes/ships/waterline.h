#pragma once
#include "base/image.h"
#include "scenes/ships/hull_form.h"

// How broad a ship is where she floats, for the water around her: 256 stations from 0.56 lengths ahead of
// midships to 0.56 abaft. Red: at the waterline, as a share of her beam; green 1.5 m above, blue 1.5 m below;
// alpha at the deck. `rise`: m that she floats higher than loaded; `trim`: rad, bow up.
Image water_profile(const HullForm&, double rise, double trim);
