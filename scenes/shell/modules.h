#pragma once
#include "scenes/kit/desk.h"
#include "scenes/kit/exercise_module.h"

// In this one order they start, are asked each frame, and write the debrief.
using Modules = std::vector<std::unique_ptr<ExerciseModule>>;

Modules exercise_modules(Desk&);

std::unique_ptr<ExerciseModule> end_button(Desk&);
std::unique_ptr<ExerciseModule> trials_panel(Desk&);
std::unique_ptr<ExerciseModule> exercise_board(Desk&);
std::unique_ptr<ExerciseModule> crew_lines(Desk&);
std::unique_ptr<ExerciseModule> gear_boards(Desk&);
std::unique_ptr<ExerciseModule> anchor_board(Desk&);
