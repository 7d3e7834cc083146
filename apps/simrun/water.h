#pragma once
#include "apps/simrun/options.h"
#include "sim/simulation.h"

// Gives her the water and the weather of the options: without any, deep, calm and still.
void pour(Simulation&, const Options&);
