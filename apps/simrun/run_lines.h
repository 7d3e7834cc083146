#pragma once
#include "sim/guide/guide.h"

// The lines of an exercise, one JSON object each.

void print_start(const Simulation&, const ScenarioRecord&, int index);
void print_ships(const Simulation&);  // all ships, the radar's tracks and its alarm
void print_guide(double t, const Guide&);
void print_sight(const SightRecord&);
void print_refused(double t, const std::string& why);
void print_debrief(const DebriefRecord&);

// What is said, heard and sounded, each once.
struct RunTalk {
    void print(const Simulation&);

private:
    size_t heard = 0, said = 0;    // lines printed so far
    size_t blasts = 0, bells = 0;  // the own ship's
};
