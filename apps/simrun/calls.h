#pragma once
#include "apps/simrun/options.h"

// A call a file. Each prints its lines and returns the exit code; a Refusal comes before the first line.
int calibrate(const Options&);
int sky(const Options&);
int drive(const Options&);
int trials(const Options&);
int exercises(const Options&);
int daily(const Options&);
int port(const Options&);
int depth(const Options&);
int exercise(const Options&);
int traffic(const Options&);
int sweep(const Options&);
