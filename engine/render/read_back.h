#pragma once
#include "engine/render/view.h"

// Pictures of a view, frame after frame, without waiting for the graphics processor: each is there when the
// next one is asked for.
class ReadBack {
public:
    // RGBA rows from the lowest up; nothing the first time and after a change of size. Valid until the next
    // call.
    const std::vector<uint8_t>* next(const View&);

private:
    gl::Buffer buffers[2];
    glm::ivec2 size{0};
    size_t at = 0;
    bool filled = false;
    std::vector<uint8_t> pixels;
};
