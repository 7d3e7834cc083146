#include "engine/render/video_memory.h"
#include "engine/render/gl.h"

std::optional<double> video_memory()
{
    constexpr GLenum DEDICATED = 0x9047, AVAILABLE = 0x9049;  // kB
    if (!gl::GetString || !gl::has("GL_NVX_gpu_memory_info")) return {};
    GLint all = 0, left = 0;
    gl::GetIntegerv(DEDICATED, &all);
    gl::GetIntegerv(AVAILABLE, &left);
    if (all <= 0 || left > all) return {};
    return (all - left) / 1024.;
}
