#pragma once
#include "sim/mission/scene.h"

// Each time the engine is taken off its load programme: with a good reason, or to the harm of her cylinders.
struct LoadProgramme {
    struct Cancel {
        double t;  // s
        std::string reason;
    };
    std::vector<Cancel> cancels;

    void step(const MissionScene& scene, MissionLog& log, bool mob);
    std::string note() const;

private:
    bool on = false;
};
