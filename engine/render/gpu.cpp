#include "engine/render/gpu.h"
#include "engine/render/gl.h"
#include <algorithm>
#include <cstddef>
#include <glm/geometric.hpp>

namespace {

// `= {}` would keep the memory.
template <class T> void let_go(std::vector<T>& v)
{
    std::vector<T>().swap(v);
}

struct Pixels {
    GLenum internal, format, type;
    const void* data;
};

// Colours always take four channels: nothing less can be both sRGB and have mipmaps everywhere.
Pixels pixels(const Texture& t, std::vector<uint8_t>& widened)
{
    if (!t.floats.pixels.empty()) return {GL_RGBA32F, GL_RGBA, GL_FLOAT, t.floats.pixels.data()};
    const Image& i = t.image;
    if (!t.color && i.channels == 1) return {GL_R8, GL_RED, GL_UNSIGNED_BYTE, i.bytes.data()};
    if (!t.color && i.channels == 2) return {GL_RG8, GL_RG, GL_UNSIGNED_BYTE, i.bytes.data()};
    GLenum internal = t.color ? GL_SRGB8_ALPHA8 : GL_RGBA8;
    if (i.channels == 4) return {internal, GL_RGBA, GL_UNSIGNED_BYTE, i.bytes.data()};

    size_t count = size_t(i.width) * size_t(i.height);
    widened.resize(count * 4);
    for (size_t k = 0; k < count; ++k) {
        const uint8_t* from = &i.bytes[k * size_t(i.channels)];
        uint8_t* to = &widened[k * 4];
        bool grey = i.channels < 3;
        to[0] = from[0], to[1] = from[grey ? 0 : 1], to[2] = from[grey ? 0 : 2];
        to[3] = i.channels == 2 ? from[1] : 255;
    }
    return {internal, GL_RGBA, GL_UNSIGNED_BYTE, widened.data()};
}

// Emulated, it costs a hundred times the rest of the frame.
float finest_filter()
{
    static const float most = gl::has("GL_EXT_texture_filter_anisotropic") && !gl::emulated() ? 8 : 1;
    return most;
}

void set_filters(const Texture& t)
{
    bool floats = !t.floats.pixels.empty(), smooth = t.smooth && !floats;
    GLenum shrink = t.mipmaps ? (smooth ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_LINEAR)
                              : (smooth ? GL_LINEAR : GL_NEAREST);
    gl::TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GLint(shrink));
    gl::TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, smooth ? GL_LINEAR : GL_NEAREST);
    GLint wrap = t.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    gl::TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    gl::TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    if (t.mipmaps && smooth && finest_filter() > 1)
        gl::TexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT, finest_filter());
}

void upload(GpuSurface& g, const Surface& s, GLenum usage)
{
    if (!g.array) {
        g.array = gl::VertexArray::make();
        g.vertices = gl::Buffer::make(), g.indices = gl::Buffer::make();
        gl::BindVertexArray(g.array);
        gl::BindBuffer(GL_ARRAY_BUFFER, g.vertices);
        auto attribute = [](GLuint at, GLint n, GLenum type, bool whole, size_t offset) {
            gl::EnableVertexAttribArray(at);
            gl::VertexAttribPointer(at, n, type, whole, sizeof(Vertex), reinterpret_cast<void*>(offset));
        };
        attribute(0, 3, GL_FLOAT, false, offsetof(Vertex, position));
        attribute(1, 3, GL_FLOAT, false, offsetof(Vertex, normal));
        attribute(2, 4, GL_FLOAT, false, offsetof(Vertex, uv));  // both pairs
        attribute(3, 4, GL_UNSIGNED_BYTE, true, offsetof(Vertex, color));
        attribute(4, 1, GL_UNSIGNED_BYTE, false, offsetof(Vertex, role));
        for (GLuint at = 5; at <= 10; ++at) gl::VertexAttribDivisor(at, 1);
        for (GLuint at = 5; at <= 10; ++at) gl::EnableVertexAttribArray(at);
    }
    gl::BindVertexArray(g.array);
    gl::BindBuffer(GL_ARRAY_BUFFER, g.vertices);
    gl::BufferData(GL_ARRAY_BUFFER, GLsizeiptr(s.vertices.size() * sizeof(Vertex)), s.vertices.data(), usage);
    gl::BindBuffer(GL_ELEMENT_ARRAY_BUFFER, g.indices);
    gl::BufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(s.indices.size() * 4), s.indices.data(), usage);
    g.count = GLsizei(s.indices.size()), g.sections = s.sections;
}

}

size_t upload(Texture& t)
{
    bool first = !t.gpu;
    if (!first && t.gpu->version == t.version) return 0;
    glm::ivec2 size = t.floats.pixels.empty() ? glm::ivec2(t.image.width, t.image.height)
                                              : glm::ivec2(t.floats.width, t.floats.height);
    if (size.x <= 0 || size.y <= 0) return 0;
    if (first) t.gpu = std::make_shared<GpuTexture>(GpuTexture{gl::Texture::make()});
    std::vector<uint8_t> widened;
    Pixels p = pixels(t, widened);
    gl::BindTexture(GL_TEXTURE_2D, t.gpu->name);
    gl::PixelStorei(GL_UNPACK_ALIGNMENT, 1);
    if (t.gpu->size == size)
        gl::TexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, size.x, size.y, p.format, p.type, p.data);
    else
        gl::TexImage2D(GL_TEXTURE_2D, 0, GLint(p.internal), size.x, size.y, 0, p.format, p.type, p.data);
    if (first) set_filters(t);
    if (t.mipmaps) gl::GenerateMipmap(GL_TEXTURE_2D);
    t.gpu->size = size, t.gpu->version = t.version;
    if (!t.keep) let_go(t.image.bytes), let_go(t.floats.pixels);
    return size_t(size.x) * size_t(size.y) * 4;
}

size_t upload(Mesh& m)
{
    bool first = !m.gpu;
    if (!first && m.gpu->version == m.version) return 0;
    if (first)
        m.gpu = std::make_shared<GpuMesh>();
    else
        m.bounds = {};
    m.gpu->surfaces.resize(m.data.surfaces.size());
    m.gpu->version = m.version;
    size_t bytes = 0;
    for (size_t i = 0; i < m.data.surfaces.size(); ++i) {
        Surface& s = m.data.surfaces[i];
        upload(m.gpu->surfaces[i], s, first ? GL_STATIC_DRAW : GL_STREAM_DRAW);
        bytes += s.vertices.size() * sizeof(Vertex) + s.indices.size() * 4;
        if (!first)
            for (const Vertex& v : s.vertices) m.bounds.add(v.position);
        if (!m.data.keep) let_go(s.vertices), let_go(s.indices);
    }
    return bytes;
}

size_t upload(Instances& list)
{
    if (list.gpu && list.gpu->version == list.version) return 0;
    if (!list.gpu) list.gpu = std::make_shared<GpuInstances>(GpuInstances{gl::Buffer::make()});
    size_t bytes = list.list.size() * sizeof(Instance);
    gl::BindBuffer(GL_ARRAY_BUFFER, list.gpu->buffer);
    gl::BufferData(GL_ARRAY_BUFFER, GLsizeiptr(bytes), list.list.data(), GL_DYNAMIC_DRAW);
    list.gpu->version = list.version;
    list.gpu->places = {}, list.gpu->scale = 0;
    for (const Instance& i : list.list) {
        list.gpu->places.add(i.transform[3]);
        for (int axis = 0; axis < 3; ++axis)
            list.gpu->scale = std::max(list.gpu->scale, glm::length(i.transform[axis]));
    }
    return bytes;
}

void point_instances(size_t offset)
{
    auto attribute = [&](GLuint at, GLint n, GLenum type, bool whole, size_t o) {
        gl::VertexAttribPointer(at, n, type, whole, sizeof(Instance), reinterpret_cast<void*>(offset + o));
    };
    for (GLuint column = 0; column < 4; ++column) attribute(5 + column, 3, GL_FLOAT, false, column * 12);
    attribute(9, 4, GL_FLOAT, false, offsetof(Instance, data));
    attribute(10, 4, GL_UNSIGNED_BYTE, true, offsetof(Instance, color));
}
