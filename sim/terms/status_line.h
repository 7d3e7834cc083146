#pragma once
#include <string>

// A line of a panel in an exercise: a fact, or something to do and how it stands.
struct StatusLine {
    enum class Mark { info, ok, todo, bad };

    std::string text;
    Mark mark = Mark::info;
};
