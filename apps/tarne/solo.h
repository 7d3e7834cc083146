#pragma once
#include "scenes/world/arguments.h"
#include <filesystem>

// Files for what one sees of an exercise, and for what one hears of it in the next 20 s; empty: none
struct Takes {
    std::filesystem::path shot, sound;
    bool any() const { return !shot.empty() || !sound.empty(); }
};

// One exercise by itself, without menus: in the window until it is closed, or as those files. Returns the
// program's exit code.
int sail_alone(Engine&, const WorldArguments&, const Takes&);
