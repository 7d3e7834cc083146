#pragma once
#include "apps/simrun/options.h"
#include "sim/port/port.h"
#include "sim/simulation.h"

// Gives her the water and the weather of the options: without any, deep, calm and still.
void pour(Simulation&, const Options&);

// Refused when it can't be loaded.
std::shared_ptr<const PortWorld> named_port(std::string_view id);
