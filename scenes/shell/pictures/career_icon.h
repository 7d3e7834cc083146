#pragma once
#include "engine/ui/control.h"

// The shoulder board of a rank, by its stripes.
struct ShoulderBoard : Control {
    explicit ShoulderBoard(int stripes_, dvec2 size);
    void draw(Canvas&) override;

    int stripes;
};

// An achievement; dimmed until it is earned.
struct Medal : Control {
    Medal(std::string_view emblem_, bool earned_, double size);
    void draw(Canvas&) override;

    std::string emblem;
    bool earned;
};
