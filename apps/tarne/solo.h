#pragma once
#include "scenes/world/arguments.h"
#include <filesystem>

// One exercise by itself, without menus: in the window until it is closed, or as one picture. Returns the
// program's exit code.
int sail_alone(Engine&, const WorldArguments&, const std::filesystem::path& shot);
