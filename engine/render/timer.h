#pragma once
#include "engine/render/gl_names.h"
#include <array>
#include <optional>

// How long the graphics processor takes for a frame, known a few frames later. Nothing where the driver can't
// say.
class GpuTimer {
public:
    void begin();
    void end();
    std::optional<double> ms;

private:
    struct Query {
        gl::Query name;
        bool asked = false;
    };
    std::array<Query, 4> queries;
    size_t at = 0;
    bool running = false;
};
