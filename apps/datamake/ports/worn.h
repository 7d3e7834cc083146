#pragma once
#include "base/sim_math.h"
#include <cstdint>

// What weather and sea do to a smooth shape: noise in six octaves, the largest 2300 m long, about -2.5 to 2.5
// with a root mean square of 1. Each octave is turned by the angle of a 3-4-5 triangle and all are looked up
// through a second, slow noise; otherwise the lattice shows and a shore looks sawn.
double worn(dvec2 m, uint32_t seed);

// Slow differences from place to place, 0 to 1, over `length` metres.
double slow(dvec2 m, double length, uint32_t seed);

// 0 to 1, without any likeness between neighbours.
double grain(int i, int j, uint32_t seed);

// 0 below a, 1 above b.
double ramp(double a, double b, double x);

// The smaller and the greater of two, rounded where they meet within k of each other.
double soft_min(double a, double b, double k);
double soft_max(double a, double b, double k);
