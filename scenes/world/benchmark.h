#pragma once
#include "scenes/kit/draw_plan.h"
#include "scenes/kit/outlook.h"
#include <optional>
#include <string>
#include <vector>

// Twenty seconds through all views, and how quick the frames were.
struct Benchmark {
    static constexpr double LENGTH = 20;  // s

    std::optional<double> t;  // s into it; none: it doesn't run
    std::string result;       // of the last one that came to its end

    void start();                            // ignored while one runs
    void step(double dt, Outlook&, Preset);  // each frame, with its true time; turns the view
    void cancel(Outlook&);

private:
    void finish(Preset);
    std::vector<double> frames;  // s
};
