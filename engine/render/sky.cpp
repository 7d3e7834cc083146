#include "engine/render/sky.h"
#include "base/sim_math.h"
#include "engine/render/gl.h"
#include <cmath>

namespace {

// How the faces of a cube map lie: the direction of their first texel and of their two edges.
struct Face {
    glm::vec3 corner, right, up;
};

constexpr Face FACES[] = {
    {{1, 1, 1}, {0, 0, -2}, {0, -2, 0}},
    {{-1, 1, -1}, {0, 0, 2}, {0, -2, 0}},
    {{-1, 1, -1}, {2, 0, 0}, {0, 0, 2}},
    {{-1, -1, 1}, {2, 0, 0}, {0, 0, -2}},
    {{-1, 1, 1}, {2, 0, 0}, {0, -2, 0}},
    {{1, 1, -1}, {-2, 0, 0}, {0, -2, 0}},
};

constexpr int AMBIENT_SIZE = 8;

gl::Texture cube(int size, bool mipmaps)
{
    gl::Texture t = gl::Texture::make();
    gl::BindTexture(GL_TEXTURE_CUBE_MAP, t);
    for (GLenum f = 0; f < 6; ++f)
        gl::TexImage2D(GL_TEXTURE_CUBE_MAP_POSITIVE_X + f, 0, GL_RGBA16F, size, size, 0, GL_RGBA,
            GL_HALF_FLOAT, nullptr);
    gl::TexParameteri(
        GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MIN_FILTER, mipmaps ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR);
    gl::TexParameteri(GL_TEXTURE_CUBE_MAP, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    return t;
}

void set(const Linked& l, const char* name, glm::vec3 v)
{
    gl::Uniform3f(l.id.uniform(name), v.x, v.y, v.z);
}

}

void Sky::draw(
    Programs& programs, const Environment& env, glm::vec3 corner, glm::vec3 right, glm::vec3 up, bool for_map)
{
    const Material* m = env.sky.get();
    if (!m) {
        if (!plain) {
            plain = std::make_shared<Material>();
            plain->program = std::make_shared<Program>("clear_sky");
            plain->parameters = {{"zenith", Color{0.25f, 0.45f, 0.75f}},
                {"horizon", Color{0.75f, 0.84f, 0.9f}}, {"ground", Color{0.3f, 0.4f, 0.45f}}};
        }
        m = plain.get();
    }
    const Linked& l = programs.sky(*m);
    gl::UseProgram(l.id);
    programs.apply(l, &m->parameters, &m->program->shared);
    set(l, "corner", corner), set(l, "right", right), set(l, "up", up);
    gl::Uniform1f(l.id.uniform("for_map"), for_map);
    gl::Uniform1f(l.id.uniform("at_depth"), at_depth);
    gl::DrawArrays(GL_TRIANGLES, 0, 3);
}

void Sky::draw_behind(
    Programs& programs, const Environment& env, const Camera& camera, double aspect, float depth)
{
    glm::dmat3 b = camera.pose.basis;
    double t = std::tan(camera.fov * SimMath::DEG / 2);
    glm::dvec3 right = b[0] * (t * aspect), up = b[1] * t;
    at_depth = depth;
    draw(programs, env, glm::vec3(-b[2] - right - up), glm::vec3(right * 2.0), glm::vec3(up * 2.0), false);
}

void Sky::update_map(Programs& programs, const Environment& env, int wanted)
{
    int faces = at_once ? 6 : 1;
    if (size != wanted || env.sky != drawn || !map) {
        if (size != wanted) map = cube(wanted, true);
        if (!ambient) ambient = cube(AMBIENT_SIZE, false), target = gl::Framebuffer::make();
        size = wanted, drawn = env.sky, version = env.sky_version;
        next_face = 0, faces = 6;
    } else if (version != env.sky_version && next_face == 6) {
        version = env.sky_version, next_face = 0;
    }
    if (next_face == 6) return;

    gl::BindFramebuffer(GL_FRAMEBUFFER, target);
    gl::Viewport(0, 0, size, size);
    for (; faces > 0 && next_face < 6; --faces, ++next_face) {
        const Face& f = FACES[next_face];
        gl::FramebufferTexture2D(
            GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GLenum(GL_TEXTURE_CUBE_MAP_POSITIVE_X + next_face), map, 0);
        draw(programs, env, f.corner, f.right, f.up, true);
    }
    if (next_face < 6) return;

    gl::ActiveTexture(GL_TEXTURE0 + SKY_MAP);
    gl::BindTexture(GL_TEXTURE_CUBE_MAP, map);
    gl::GenerateMipmap(GL_TEXTURE_CUBE_MAP);
    const Linked& l = programs.screen("ambient");
    gl::UseProgram(l.id);
    gl::Viewport(0, 0, AMBIENT_SIZE, AMBIENT_SIZE);
    for (GLenum i = 0; i < 6; ++i) {
        gl::FramebufferTexture2D(
            GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_CUBE_MAP_POSITIVE_X + i, ambient, 0);
        set(l, "corner", FACES[i].corner), set(l, "right", FACES[i].right), set(l, "up", FACES[i].up);
        gl::DrawArrays(GL_TRIANGLES, 0, 3);
    }
}

void Sky::bind() const
{
    gl::ActiveTexture(GL_TEXTURE0 + SKY_MAP);
    gl::BindTexture(GL_TEXTURE_CUBE_MAP, map);
    gl::ActiveTexture(GL_TEXTURE0 + SKY_AMBIENT);
    gl::BindTexture(GL_TEXTURE_CUBE_MAP, ambient);
}
