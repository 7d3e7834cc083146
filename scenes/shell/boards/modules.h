#pragma once
#include "scenes/kit/desk.h"
#include "scenes/kit/exercise_module.h"

// A module that works at the desk
struct DeskModule : ExerciseModule {
    Desk& desk;

    explicit DeskModule(Desk& d)
        : desk(d)
    {
    }
};

// In this one order they start, are asked each frame, and write the debrief.
using Modules = std::vector<std::unique_ptr<ExerciseModule>>;

Modules exercise_modules(Desk&);

// All ships past and clear, or the mission done: what the run has earned is to be marked, whoever ends it.
bool finished(const Desk&);

// Of a board's key. If it can't be done, the trainee reads why.
bool give(Desk&, const Order&);

std::unique_ptr<ExerciseModule> guide_board(Desk&);
std::unique_ptr<ExerciseModule> end_button(Desk&);
std::unique_ptr<ExerciseModule> trials_panel(Desk&);
std::unique_ptr<ExerciseModule> exercise_board(Desk&);
std::unique_ptr<ExerciseModule> crew_lines(Desk&);
std::unique_ptr<ExerciseModule> gear_boards(Desk&);
std::unique_ptr<ExerciseModule> anchor_board(Desk&);
