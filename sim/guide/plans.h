#pragma once
#include "sim/exercise/scenarios.h"

struct Coach;

// The numbered plan of one kind of exercise. "{crs}" in a step is the course she starts on.
struct StepPlan {
    const char* key;
    std::vector<const char*> steps;
    const char* done;  // once every step is
    std::unique_ptr<Coach> (*coach)(const ScenarioRecord&);
};

const StepPlan* step_plan(const ScenarioRecord&);  // none: the exercise has no guide

// As the guide shows them; the exercise's own where it brings some.
std::vector<std::string> plan_lines(const ScenarioRecord&, double course);
std::vector<std::string> plan_lines(const ScenarioRecord&);  // before she sails
