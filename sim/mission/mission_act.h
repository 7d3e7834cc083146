#pragma once
#include "base/words.h"

// What the trainee can press on a mission's panel
enum class MissionAct {
    anchor_party,  // to the forecastle
    bower,         // which one they clear away; the answer is its side
    walk_back,     // the anchor out to the water
    check_approach,
    let_go,
    anchor_lights,
    anchor_watch,
    heave_up,
    make_fast,
    answer
};

inline constexpr Words<MissionAct> MISSION_ACT{{"anchor_party", "bower", "walk_back", "check_approach",
    "let_go", "anchor_lights", "anchor_watch", "heave_up", "make_fast", "answer"}};
