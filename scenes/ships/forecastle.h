#pragma once
#include "scenes/ships/slipway.h"

struct Fittings;

// What stands on every forecastle, on both sides.

// Windlass, chain, stopper and the anchor in its hawse; notes the place. `scale` shrinks the gear of small
// craft; the smallest have a drum in place of a windlass.
void anchor_gear(Slipway&, Fittings&, const Hawse&, double scale = 1);

// Bitts, chocks in the bulwark, and what holds it up.
void bow_moorings(Slipway&, Fittings&, double scale = 1);

// The forward mast; returns where its light burns. Tall ones have a platform, a ladder and stays.
glm::dvec3 foremast(Slipway&, Fittings&, glm::dvec3 foot, double light, double radius = 0.5);
