#include "tests/sea/sea_picture.h"
#include "engine/render/gl.h"
#include "engine/render/renderer.h"

SeaPicture::SeaPicture()
{
    std::string error;
    engine = Engine::start({.window = {.size = {64, 64}, .headless = true}}, error);
    if (!engine) throw std::runtime_error(error);
    sea = std::make_unique<SeaScene>(scene, engine->folders.data);
    sea->set_mesh(5, 8000);

    // White light from all around and nothing to mirror: foam is bright, water dark.
    Environment& e = scene.environment;
    e.sky = std::make_shared<Material>();
    e.sky->program = std::make_shared<Program>("clear_sky");
    e.sun.energy = 0, e.ambient = WHITE;
    view.size = {160, 160};
    view.quality.shadow_atlas = 0;
}

const std::vector<glm::vec4>& SeaPicture::from_above(double time, glm::dvec3 eye, double fov)
{
    return draw(time, {turn_x(-1.5707963267948966), eye}, fov);
}

const std::vector<glm::vec4>& SeaPicture::ahead(double time, glm::dvec3 eye, double fov, double direction)
{
    return draw(time, {turn_y(-direction * SimMath::DEG), eye}, fov);
}

const std::vector<glm::vec4>& SeaPicture::draw(double time, Pose from, double fov)
{
    view.camera.pose = from;
    view.camera.fov = fov;
    sea->update(time, from.position);
    engine->renderer->draw(scene, view);
    glm::ivec2 size = view.targets.size;
    pixels.resize(size_t(size.x * size.y));
    gl::BindFramebuffer(GL_FRAMEBUFFER, view.targets.resolved);
    gl::ReadPixels(0, 0, size.x, size.y, GL_RGBA, GL_FLOAT, pixels.data());
    return pixels;
}
