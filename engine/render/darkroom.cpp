#include "engine/render/darkroom.h"
#include "base/sim_math.h"
#include "engine/render/gl.h"

namespace {

constexpr GLenum LIGHT = GL_R11F_G11F_B10F;

gl::Renderbuffer many(int samples, GLenum format, glm::ivec2 size)
{
    gl::Renderbuffer r = gl::Renderbuffer::make();
    gl::BindRenderbuffer(GL_RENDERBUFFER, r);
    gl::RenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, size.x, size.y);
    return r;
}

View::Layer layer(glm::ivec2 size, GLenum format)
{
    gl::Texture t = gl::texture(size, format);
    gl::Framebuffer f = gl::framebuffer(t);
    return {std::move(t), std::move(f), size};
}

}

void Darkroom::prepare(View& v)
{
    View::Targets& t = v.targets;
    const ViewQuality& q = v.quality;
    glm::ivec2 size = max(glm::ivec2(glm::dvec2(v.size) * q.scale + 0.5), glm::ivec2(1));
    if (t.full != v.size) {
        v.texture = gl::texture(v.size, GL_RGBA8);
        v.picture = gl::framebuffer(v.texture);
        t.full = v.size;
    }
    bool same = t.size == size && t.samples == q.samples && t.occlusion == q.occlusion && t.glow == q.glow;
    if (same) return;
    t = {.full = t.full, .size = size, .samples = q.samples, .occlusion = q.occlusion, .glow = q.glow};
    t.light = gl::texture(size, GL_RGBA16F);
    t.depth = gl::texture(size, GL_DEPTH_COMPONENT32F, GL_NEAREST);
    t.resolved = gl::framebuffer(t.light, t.depth);
    t.plain = layer(size, GL_RGBA8);
    t.smooth = layer(size, GL_RGBA8);
    if (q.occlusion) t.corners = layer((size + 1) / 2, GL_R8);
    if (q.glow)
        for (glm::ivec2 s = size / 2; s.y > 8 && t.shine.size() < 6; s /= 2)
            t.shine.push_back(layer(s, LIGHT));
    if (!t.samples) return;
    t.many_light = many(t.samples, GL_RGBA16F, size),
    t.many_depth = many(t.samples, GL_DEPTH_COMPONENT32F, size);
    t.drawn = gl::Framebuffer::make();
    gl::BindFramebuffer(GL_FRAMEBUFFER, t.drawn);
    gl::FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, t.many_light);
    gl::FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, t.many_depth);
}

void Darkroom::pass(const char* file, GLuint from, GLuint to, glm::ivec2 size)
{
    gl::BindFramebuffer(GL_FRAMEBUFFER, to);
    gl::Viewport(0, 0, size.x, size.y);
    gl::UseProgram(programs.screen(file).id);
    gl::ActiveTexture(GL_TEXTURE0);
    gl::BindTexture(GL_TEXTURE_2D, from);
}

void Darkroom::occlude(View& v)
{
    View::Targets& t = v.targets;
    if (!t.corners.texture) return;
    if (t.samples) {
        gl::BindFramebuffer(GL_READ_FRAMEBUFFER, t.drawn);
        gl::BindFramebuffer(GL_DRAW_FRAMEBUFFER, t.resolved);
        gl::BlitFramebuffer(
            0, 0, t.size.x, t.size.y, 0, 0, t.size.x, t.size.y, GL_DEPTH_BUFFER_BIT, GL_NEAREST);
    }
    pass("occlusion", t.depth, t.corners.picture, t.corners.size);
    double slope = std::tan(v.camera.fov * SimMath::DEG / 2), n = v.camera.near, f = v.camera.far;
    gl::Uniform4f(programs.screen("occlusion").id.uniform("projection"), float(slope * v.size.x / v.size.y),
        float(slope), float(n / (f - n)), float(f * n / (f - n)));
    gl::DrawArrays(GL_TRIANGLES, 0, 3);

    pass("darken", t.corners.texture, t.samples ? t.drawn : t.resolved, t.size);
    gl::Enable(GL_BLEND);
    gl::BlendFunc(GL_ZERO, GL_SRC_COLOR);
    gl::DrawArrays(GL_TRIANGLES, 0, 3);
    gl::Disable(GL_BLEND);
}

void Darkroom::glow(View& v, const Environment& e)
{
    auto& shine = v.targets.shine;
    GLuint from = v.targets.light;
    for (auto& s : shine) {
        pass("glow_down", from, s.picture, s.size);
        gl::Uniform1f(programs.screen("glow_down").threshold, from == v.targets.light ? e.glow_threshold : 0);
        gl::DrawArrays(GL_TRIANGLES, 0, 3);
        from = s.texture;
    }
    gl::Enable(GL_BLEND);
    gl::BlendFunc(GL_ONE, GL_ONE);
    for (size_t i = shine.size() - 1; i > 0; --i) {
        pass("glow_up", shine[i].texture, shine[i - 1].picture, shine[i - 1].size);
        gl::DrawArrays(GL_TRIANGLES, 0, 3);
    }
    gl::Disable(GL_BLEND);
}

void Darkroom::picture(View& v, const Environment& e)
{
    View::Targets& t = v.targets;
    if (t.samples) {
        gl::BindFramebuffer(GL_READ_FRAMEBUFFER, t.drawn);
        gl::BindFramebuffer(GL_DRAW_FRAMEBUFFER, t.resolved);
        gl::BlitFramebuffer(
            0, 0, t.size.x, t.size.y, 0, 0, t.size.x, t.size.y, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    }
    bool glows = !t.shine.empty() && e.glow > 0;
    if (glows) glow(v, e);

    // The last step goes into the view's own picture.
    bool smooth = v.quality.smooth && !t.samples, enlarge = t.size != v.size;
    pass("picture", t.light, smooth || enlarge ? t.plain.picture : v.picture, t.size);
    gl::ActiveTexture(GL_TEXTURE0 + EMISSION);
    gl::BindTexture(GL_TEXTURE_2D, glows ? t.shine[0].texture : t.light);
    gl::Uniform2f(programs.screen("picture").id.uniform("exposure"), e.exposure, glows ? e.glow : 0);
    gl::DrawArrays(GL_TRIANGLES, 0, 3);
    if (smooth) {
        pass("smooth", t.plain.texture, enlarge ? t.smooth.picture : v.picture, t.size);
        gl::DrawArrays(GL_TRIANGLES, 0, 3);
    }
    if (enlarge) {
        const bool sharpens = v.quality.scale < 1 && !(v.quality.plain && gl::emulated());
        pass(sharpens ? "enlarge" : "copy", smooth ? t.smooth.texture : t.plain.texture, v.picture, v.size);
        gl::DrawArrays(GL_TRIANGLES, 0, 3);
    }
}
