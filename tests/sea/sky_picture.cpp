#include "tests/sea/sky_picture.h"
#include "engine/render/gl.h"
#include "engine/render/renderer.h"

namespace {

std::unique_ptr<Engine> started()
{
    std::string error;
    auto engine = Engine::start({.window = {.size = {64, 64}, .headless = true}}, error);
    if (!engine) throw std::runtime_error(error);
    return engine;
}

}

SkyPicture::SkyPicture()
    : engine(started())
    , rig(engine->folders.data)
{
    view.size = {96, 96};
    view.quality.shadow_atlas = 0;
    view.quality.sky_map = 16;
}

void SkyPicture::apply(const SkyState& state, glm::dvec3 eye)
{
    rig.apply(state, scene.environment);
    rig.update(0, state.time, state.pos, eye, scene.environment);
    scene.environment.fog.density = 0;
    view.camera.pose.position = eye;
}

const std::vector<glm::vec4>& SkyPicture::draw(glm::dmat3 basis, double fov)
{
    view.camera.pose.basis = basis;
    view.camera.fov = fov;
    engine->renderer->draw(scene, view);
    glm::ivec2 size = view.targets.size;
    pixels.resize(size_t(size.x * size.y));
    gl::BindFramebuffer(GL_FRAMEBUFFER, view.targets.resolved);
    gl::ReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_FLOAT, pixels.data());
    return pixels;
}

dvec3 SkyPicture::look(dvec3 direction)
{
    draw(::look({}, direction), 1);
    return glm::dvec3(pixels[pixels.size() / 2 + size_t(view.targets.size.x / 2)]);
}

double SkyPicture::brightest_off(dvec3 direction)
{
    draw(::look({}, direction), 1.2);
    size_t best = 0;
    for (size_t i = 0; i < pixels.size(); ++i)
        if (pixels[i].g > pixels[best].g) best = i;
    double side = view.targets.size.x, x = double(best % size_t(side)), y = double(best / size_t(side));
    return std::hypot(x + 0.5 - side / 2, y + 0.5 - side / 2);
}
