#pragma once
#include <utility>

// Who owns names of OpenGL. Apart from gl.h, which brings its long headers to those who draw.
namespace gl {

enum class Kind { buffer, vertex_array, texture, framebuffer, query, renderbuffer, program };

unsigned generate(Kind);
// Deletes now, or on the next sweep() when called from another thread than the one that draws.
void retire(Kind, unsigned id);

// Owns one name and is one: pass it wherever a GLuint is asked for. May be destroyed on any thread.
template <Kind kind> class Name {
public:
    Name() = default;
    explicit Name(unsigned id_)
        : id(id_)
    {
    }
    Name(Name&& o) noexcept
        : id(std::exchange(o.id, 0))
    {
    }
    Name& operator=(Name&& o) noexcept { return std::swap(id, o.id), *this; }
    ~Name()
    {
        if (id) retire(kind, id);
    }
    static Name make() { return Name(generate(kind)); }
    operator unsigned() const { return id; }

private:
    unsigned id = 0;
};

using Buffer = Name<Kind::buffer>;
using VertexArray = Name<Kind::vertex_array>;
using Texture = Name<Kind::texture>;
using Framebuffer = Name<Kind::framebuffer>;
using Query = Name<Kind::query>;
using Renderbuffer = Name<Kind::renderbuffer>;

struct Program : Name<Kind::program> {
    using Name::Name;
    int uniform(const char* name) const;
};

}
