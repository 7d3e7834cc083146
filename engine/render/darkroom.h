#pragma once
#include "engine/render/programs.h"
#include "engine/render/view.h"
#include "engine/scene/environment.h"

// What is done to the finished light of a frame: from the shadows between close things to the picture on
// screen. Each step needs a bound empty vertex array, and no depth test or blending.
class Darkroom {
public:
    explicit Darkroom(Programs& p)
        : programs(p)
    {
    }

    void prepare(View&);  // its buffers, when size or quality has changed
    void occlude(View&);  // darkens corners in what is drawn so far
    void picture(View&, const Environment&);

private:
    void pass(const char* file, unsigned from, unsigned to, glm::ivec2 size);
    void glow(View&, const Environment&);

    Programs& programs;
};
