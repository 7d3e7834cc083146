#pragma once
struct Simulation;

// What burns on the bridge's consoles: bits of WatchLamp (scenes/ships/wheelhouse/art.h).
unsigned watch_lamps(const Simulation&);
