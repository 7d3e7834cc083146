#include "engine/render/read_back.h"
#include <cstring>

const std::vector<uint8_t>* ReadBack::next(const View& v)
{
    GLsizeiptr bytes = GLsizeiptr(v.size.x) * v.size.y * 4;
    if (size != v.size) {
        for (gl::Buffer& b : buffers) {
            b = gl::Buffer::make();
            gl::BindBuffer(GL_PIXEL_PACK_BUFFER, b);
            gl::BufferData(GL_PIXEL_PACK_BUFFER, bytes, nullptr, GL_STREAM_READ);
        }
        size = v.size, filled = false;
        pixels.resize(size_t(bytes));
    }
    gl::BindFramebuffer(GL_READ_FRAMEBUFFER, v.picture);
    gl::PixelStorei(GL_PACK_ALIGNMENT, 4);
    gl::BindBuffer(GL_PIXEL_PACK_BUFFER, buffers[at]);
    gl::ReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    at = 1 - at;
    bool ready = std::exchange(filled, true);
    if (ready) {
        gl::BindBuffer(GL_PIXEL_PACK_BUFFER, buffers[at]);
        void* from = gl::MapBufferRange(GL_PIXEL_PACK_BUFFER, 0, bytes, GL_MAP_READ_BIT);
        ready = from != nullptr;
        if (ready) std::memcpy(pixels.data(), from, pixels.size());
        gl::UnmapBuffer(GL_PIXEL_PACK_BUFFER);
    }
    gl::BindBuffer(GL_PIXEL_PACK_BUFFER, 0);
    return ready ? &pixels : nullptr;
}
