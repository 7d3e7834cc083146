#pragma once
#include "sim/guide/guide.h"

// A coach a kind of exercise; each stands in the file of its group.
std::unique_ptr<Coach> encounter_coach(const ScenarioRecord&);
std::unique_ptr<Coach> boarding_coach(const ScenarioRecord&);
std::unique_ptr<Coach> channel_coach(const ScenarioRecord&);
std::unique_ptr<Coach> anchoring_coach(const ScenarioRecord&);
std::unique_ptr<Coach> crossing_coach(const ScenarioRecord&);  // of a traffic separation scheme
std::unique_ptr<Coach> berthing_coach(const ScenarioRecord&);
std::unique_ptr<Coach> heavy_weather_coach(const ScenarioRecord&);
std::unique_ptr<Coach> man_overboard_coach(const ScenarioRecord&);
std::unique_ptr<Coach> emergency_coach(const ScenarioRecord&);
