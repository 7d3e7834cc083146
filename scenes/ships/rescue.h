#pragma once
#include "scenes/ships/ship_model.h"

// What is thrown to a man in the water: a lifebuoy with its light, round the origin, afloat at 0.
MeshData lifebuoy(const MaterialPtr&);

// Over her port side, 10 m aft of midships, down to 1 m above the water as she floats. In the ship's model.
MeshData pilot_ladder(const HullForm&, double rise, double trim, const MaterialPtr&);
