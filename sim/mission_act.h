#pragma once
#include "base/words.h"

// What the trainee can press on a mission's panel
enum class MissionAct { let_go, anchor_lights, anchor_watch, heave_up, make_fast, answer };

inline constexpr Words<MissionAct, 6> MISSION_ACT{
    {"let_go", "anchor_lights", "anchor_watch", "heave_up", "make_fast", "answer"}};
