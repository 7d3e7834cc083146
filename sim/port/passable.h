#pragma once
#include "sim/port/port_data.h"
#include "sim/ship/hulls.h"

// What keeps a ship out of a port, in words for the trainee; empty if nothing does.
std::string too_deep(const PortData&, const HullRecord&);   // for its channel
std::string too_high(const PortData&, double air_draught);  // for the lowest of its bridges, m
