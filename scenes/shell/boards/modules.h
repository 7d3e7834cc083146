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

// In this one order they start and are asked each frame.
using Modules = std::vector<std::unique_ptr<ExerciseModule>>;

class Hud;
Modules exercise_modules(Desk&, std::function<Hud*()> bridge);

constexpr double STALE = 15;  // s: a report that others have followed by so much needn't be read any more

// The next one of a source that hasn't been read; null: none.
const SpokenLine* next_line(const std::vector<SpokenLine>& log, size_t& read, SpokenLine::Source);

std::string marked(const StatusLine&);  // "✓  Pilot on board"

// Of a board's key. If it can't be done, the trainee reads why.
bool give(Desk&, const Order&);

std::unique_ptr<ExerciseModule> guide_board(Desk&);
std::unique_ptr<ExerciseModule> tutorial(Desk&, std::function<Hud*()> bridge);
std::unique_ptr<ExerciseModule> manoeuvre_card(Desk&);
std::unique_ptr<ExerciseModule> end_button(Desk&);
std::unique_ptr<ExerciseModule> trials_panel(Desk&);
std::unique_ptr<ExerciseModule> exercise_board(Desk&);
std::unique_ptr<ExerciseModule> emergency_panel(Desk&);
std::unique_ptr<ExerciseModule> bridge_crew(Desk&);
std::unique_ptr<ExerciseModule> gear_boards(Desk&);
std::unique_ptr<ExerciseModule> anchor_board(Desk&);
std::unique_ptr<ExerciseModule> assessment_clock(Desk&);
std::unique_ptr<ExerciseModule> records(Desk&);  // of trials, and what the disk has refused
