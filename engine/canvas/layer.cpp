/*
 * Collects the triangles of several canvases in one pair of vertex and index lists and draws them
 * with OpenGL. add() moves, tints and clips a canvas and appends it, joining its batches to the
 * last one where image and blur agree; draw() first brings the glyph atlas and the images up to
 * date, then the buffers if anything was added or cleared, and then issues one call per batch in
 * the order of adding, so later canvases cover earlier ones. Programs and the atlas texture are
 * common to all layers, while each layer has its own buffers.
 */
#include "engine/canvas/layer.h"
#include "engine/canvas/clip.h"
#include "engine/canvas/glyph_atlas.h"
#include "engine/render/gl.h"
#include "engine/render/gpu.h"
#include <cstddef>

namespace {

// Texture coordinates arrive in eighths of a texel: 12 means 1.5 texels, the middle of the second
// one. Dividing by the image's size then gives the range 0 to 1.
constexpr std::string_view VERTEX = R"(
layout(location = 0) in vec2 at;
layout(location = 1) in vec2 texel;
layout(location = 2) in vec4 color;
uniform vec4 view;   // to the corners of the target
uniform vec2 image;  // its size
out vec2 uv;
out vec4 ink;
void main()
{
    uv = texel / 8.0 / image;
    ink = color;
    gl_Position = vec4(at * view.xy + view.zw, 0.0, 1.0);
})";

// A program for each kind of drawing: branches in one would cost the processor that emulates a graphics card
// more than all the rest. Colours are multiplied by their opacity on the way out, so that a see-through page
// can be laid over anything.
constexpr std::string_view HEAD = R"(
uniform sampler2D picture;
uniform vec2 image;
uniform float blur;
in vec2 uv;
in vec4 ink;
out vec4 result;
)";

// Faces and letters. Blended as the eye counts, bright letters come out thin and dark ones fat.
constexpr std::string_view COVERAGE = R"(
void main()
{
    float part = texture(picture, uv).r;
    float bright = dot(ink.rgb, vec3(0.21, 0.72, 0.07));
    part += part * (1.0 - part) * (0.45 * bright - 0.1);
    float a = ink.a * part;
    result = vec4(ink.rgb * a, a);
})";

// The texture's colours are not yet multiplied by their opacity, so c.a goes into the colour here.
constexpr std::string_view IMAGE = R"(
void main()
{
    vec4 c = texture(picture, uv);
    result = vec4(c.rgb * ink.rgb * (c.a * ink.a), c.a * ink.a);
})";

// How much of the ink shows, in one channel.
constexpr std::string_view STENCIL = R"(
void main()
{
    float a = texture(picture, uv).r * ink.a;
    result = vec4(ink.rgb * a, a);
})";

// Stored so that the card hands out light.
constexpr std::string_view LIGHT = R"(
void main()
{
    vec4 c = texture(picture, uv);
    c.rgb = mix(c.rgb * 12.92, 1.055 * pow(max(c.rgb, 0.0), vec3(1.0 / 2.4)) - 0.055, step(0.0031308, c.rgb));
    result = vec4(c.rgb * ink.rgb * (c.a * ink.a), c.a * ink.a);
})";

// A page's colours were multiplied by their opacity when it was drawn. Only the ink's opacity is
// applied to them; using c.a once more would darken half-transparent edges.
constexpr std::string_view PAGE = R"(
void main()
{
    vec4 c = texture(picture, uv);
    result = vec4(c.rgb * ink.rgb * ink.a, c.a * ink.a);
})";

// Nine samples, `blur` texels apart. The weights add up to 1 (0.16 + 4 * 0.12 + 4 * 0.09), so
// brightness is kept. The image's own opacity is not read: the result is as opaque as the ink.
constexpr std::string_view BLUR = R"(
void main()
{
    vec2 r = blur / image;
    vec3 straight = texture(picture, uv + vec2(r.x, 0.0)).rgb + texture(picture, uv - vec2(r.x, 0.0)).rgb
        + texture(picture, uv + vec2(0.0, r.y)).rgb + texture(picture, uv - vec2(0.0, r.y)).rgb;
    vec3 across = texture(picture, uv + r).rgb + texture(picture, uv - r).rgb
        + texture(picture, uv + vec2(r.x, -r.y)).rgb + texture(picture, uv + vec2(-r.x, r.y)).rgb;
    vec3 c = 0.16 * texture(picture, uv).rgb + 0.12 * straight + 0.09 * across;
    result = vec4(c * ink.rgb * ink.a, ink.a);
})";

// The program must stay the first member: members are initialised in this order, and the three
// locations are asked of it.
struct Drawing2D {
    gl::Program program;
    GLint view, image, blur;

    Drawing2D(const char* name, std::string_view text)
        : program(gl::compile(name, VERTEX, std::string(HEAD) + std::string(text)))
        , view(program.uniform("view"))
        , image(program.uniform("image"))
        , blur(program.uniform("blur"))
    {
    }
};

// Shared by all layers and made with the first.
struct Shared {
    Drawing2D coverage{"canvas", COVERAGE}, image{"canvas image", IMAGE}, light{"canvas light", LIGHT},
        stencil{"canvas stencil", STENCIL}, page{"canvas page", PAGE}, blurred{"canvas blur", BLUR};
    gl::Texture atlas;
    int height = 0;  // of the atlas

    // The order of the tests matters. Without an image there is nothing else to ask, blur goes
    // before the kind of image, and a texture whose `image` has no width is taken for a page,
    // since a page is drawn on the card and has no picture in memory.
    const Drawing2D& program(const Canvas::Batch& b) const
    {
        if (!b.image) return coverage;
        if (b.blur > 0) return blurred;
        const Texture& t = *b.image;
        if (!t.image.width) return page;
        return t.color ? light : t.image.channels == 1 ? stencil : image;
    }

    // Sends the atlas rows that changed and empties the range, so that the next layer in the same
    // frame finds nothing to do.
    void update_atlas()
    {
        GlyphAtlas& a = glyph_atlas();
        // Also true for a newly made Shared, whose height is 0. A new texture holds nothing, so
        // all rows are marked, whatever was sent to the old one.
        if (height != a.height) {
            atlas = gl::texture({GlyphAtlas::WIDTH, a.height}, GL_R8);
            height = a.height;
            a.changed_from = 0, a.changed_to = height;
        }
        if (a.changed_from >= a.changed_to) return;
        gl::BindTexture(GL_TEXTURE_2D, atlas);
        gl::PixelStorei(GL_UNPACK_ALIGNMENT, 1);
        // Only whole rows are sent: for rows 24 to 40, that is 16 rows starting at byte 24 * 2048.
        gl::TexSubImage2D(GL_TEXTURE_2D, 0, 0, a.changed_from, GlyphAtlas::WIDTH,
            a.changed_to - a.changed_from, GL_RED, GL_UNSIGNED_BYTE,
            &a.coverage[size_t(a.changed_from) * GlyphAtlas::WIDTH]);
        a.changed_from = a.changed_to = 0;
    }
};

std::shared_ptr<Shared> shared()
{
    static std::weak_ptr<Shared> kept;  // dies with the last layer, before the window
    auto s = kept.lock();
    // `s` holds the new object until the caller has taken it; the weak pointer alone would let it
    // die at once.
    if (!s) kept = s = std::make_shared<Shared>();
    return s;
}

}

// The vertex array remembers the layout and the index buffer, so drawing only has to bind the
// array. Making one needs a current OpenGL context, which is why it waits for the first draw().
struct Layer::Gpu {
    std::shared_ptr<Shared> common = shared();
    gl::VertexArray array = gl::VertexArray::make();
    gl::Buffer vertices = gl::Buffer::make(), indices = gl::Buffer::make();

    Gpu()
    {
        gl::BindVertexArray(array);
        gl::BindBuffer(GL_ARRAY_BUFFER, vertices);
        gl::BindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
        auto attribute = [](GLuint at, GLint n, GLenum type, bool whole, size_t offset) {
            gl::EnableVertexAttribArray(at);
            gl::VertexAttribPointer(
                at, n, type, whole, sizeof(Canvas::Vertex), reinterpret_cast<void*>(offset));
        };
        attribute(0, 2, GL_FLOAT, false, offsetof(Canvas::Vertex, x));
        // Not scaled to 0..1, so the shader gets the eighths as they are; the colour bytes below
        // are scaled.
        attribute(1, 2, GL_UNSIGNED_SHORT, false, offsetof(Canvas::Vertex, u));
        attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(Canvas::Vertex, color));
    }
};

// Defined here because destroying the unique_ptr needs the complete Gpu, which the header only
// declares.
Layer::Layer() = default;
Layer::~Layer() = default;

void Layer::clear()
{
    vertices.clear(), indices.clear(), batches.clear();
    changed = true;
}

// Appends a copy, so the canvas may be changed or destroyed afterwards. The images are shared and
// must still be right when draw() runs. With an empty clip or an invisible tint the layer stays as
// it was.
void Layer::add(const Canvas& c, glm::ivec2 at, const Rect& clip, Color tint)
{
    if (clip.empty() || tint.a <= 0) return;
    changed = true;
    const uint32_t base = uint32_t(vertices.size());
    const size_t first = indices.size();
    vertices.insert(vertices.end(), c.vertices.begin(), c.vertices.end());
    float l = 1e9f, t = 1e9f, r = -1e9f, b = -1e9f;
    for (size_t i = base; i < vertices.size(); ++i) {
        Canvas::Vertex& v = vertices[i];
        v.x += float(at.x), v.y += float(at.y);
        l = std::min(l, v.x), r = std::max(r, v.x), t = std::min(t, v.y), b = std::max(b, v.y);
    }
    if (!(tint == WHITE)) {
        const uint32_t share = rgba8(tint);
        for (size_t i = base; i < vertices.size(); ++i) {
            uint32_t& color = vertices[i].color;
            uint32_t out = 0;
            // Each byte is multiplied by its partner and rounded: 255 with 128 gives 128, 100 with
            // 128 gives 50. No result exceeds 255, so none spills into the next channel.
            for (int k = 0; k < 32; k += 8) out |= ((color >> k & 255) * (share >> k & 255) + 127) / 255 << k;
            color = out;
        }
    }
    // If the bounds of all vertices lie within the clip, no triangle has to be cut and the indices
    // go in unchanged.
    const bool inside = l >= clip.x && t >= clip.y && r <= clip.right() && b <= clip.bottom();
    for (size_t k = 0; k < c.batches.size(); ++k) {
        const Canvas::Batch& batch = c.batches[k];
        // A batch stores only its start; it ends where the next begins, or with the last index.
        const size_t end = k + 1 < c.batches.size() ? c.batches[k + 1].first : c.indices.size();
        const size_t from = indices.size();
        for (size_t i = batch.first; i < end; ++i) indices.push_back(c.indices[i] + base);
        if (!inside) clip_triangles(vertices, indices, from, clip);
        // Clipped away entirely: recording it would cost a draw call for nothing.
        if (indices.size() == from) continue;
        // Otherwise the last batch simply grows, as the new indices follow directly on its own.
        // Only neighbours are joined, which keeps the order of covering.
        if (batches.empty() || batches.back().image != batch.image || batches.back().blur != batch.blur)
            batches.push_back({uint32_t(from), batch.image, batch.blur});
    }
    // Nothing was left to see, so the copied vertices go again.
    if (indices.size() == first) vertices.resize(base);
}

// Compares the lists themselves. They can only match if the canvas was added first, with no shift,
// tint or cut that altered it. Any image makes the answer no, because its contents may have
// changed behind the same pointer.
bool Layer::holds(const Canvas& c) const
{
    return c.batches.size() == 1 && !c.batches[0].image && batches.size() == 1 && !batches[0].image
        && c.indices == indices && c.vertices == vertices;
}

void Layer::draw(glm::ivec2 size, bool into_texture)
{
    if (indices.empty()) return;
    if (!gpu) gpu = std::make_unique<Gpu>();
    Shared& s = *gpu->common;
    gl::ActiveTexture(GL_TEXTURE0);
    // Must come before the batches are drawn: it sets s.height, by which the texture coordinates
    // are divided, and it binds a texture of its own.
    s.update_atlas();
    for (const Canvas::Batch& b : batches)
        if (b.image) upload(*b.image);

    gl::BindVertexArray(gpu->array);
    // A layer drawn again without clear() or add() in between reuses what is in its buffers.
    if (std::exchange(changed, false)) {
        gl::BindBuffer(GL_ARRAY_BUFFER, gpu->vertices);
        gl::BufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof vertices[0]), vertices.data(),
            GL_STREAM_DRAW);
        gl::BindBuffer(GL_ELEMENT_ARRAY_BUFFER, gpu->indices);
        gl::BufferData(
            GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * 4), indices.data(), GL_STREAM_DRAW);
    }
    gl::Viewport(0, 0, size.x, size.y);
    gl::Disable(GL_DEPTH_TEST), gl::Disable(GL_CULL_FACE), gl::Disable(GL_SCISSOR_TEST);
    gl::Enable(GL_BLEND);
    gl::BlendEquation(GL_FUNC_ADD);
    // Fits colours already multiplied by their opacity: they are added whole, and what lies
    // beneath is dimmed by 1 - a.
    gl::BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    const float up = into_texture ? 1.f : -1.f;
    for (size_t i = 0; i < batches.size(); ++i) {
        const Canvas::Batch& b = batches[i];
        const size_t end = i + 1 < batches.size() ? batches[i + 1].first : indices.size();
        const Drawing2D& d = s.program(b);
        const glm::vec2 texels
            = b.image ? glm::vec2(b.image->gpu->size) : glm::vec2(GlyphAtlas::WIDTH, s.height);
        gl::UseProgram(d.program);
        // Maps pixels to -1..1. At a width of 800, x = 0 becomes -1 and x = 800 becomes 1. For a
        // window y is turned over, so row 0 lands at 1, the top; for a texture it lands at -1, the
        // first row.
        gl::Uniform4f(d.view, 2.f / float(size.x), up * 2.f / float(size.y), -1, -up);
        gl::Uniform2f(d.image, texels.x, texels.y);
        if (b.blur > 0) gl::Uniform1f(d.blur, b.blur);
        gl::BindTexture(GL_TEXTURE_2D, b.image ? GLuint(b.image->gpu->name) : GLuint(s.atlas));
        gl::DrawElements(GL_TRIANGLES, GLsizei(end - b.first), GL_UNSIGNED_INT,
            reinterpret_cast<void*>(size_t(b.first) * 4));
    }
    // Depth test, culling and scissor stay off and the viewport stays set; whoever draws next has
    // to choose their own.
    gl::Disable(GL_BLEND);
}
