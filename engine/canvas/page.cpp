/*
 * Draws a canvas into a texture of its own through a layer and a framebuffer. begin() hands out
 * the emptied canvas, and finish() renders it unless the layer already holds the same.
 */
#include "engine/canvas/layer.h"
#include "engine/render/gl.h"
#include "engine/render/gpu.h"

Page::Page(dvec2 size_, double scale_, Color ground_)
    : texture(std::make_shared<Texture>())
    , size(size_)
    , scale(scale_)
    , ground(ground_)
{
    // Fractions are cut off: 560 x 490 units at 1.5 give 840 x 735 pixels.
    const glm::ivec2 pixels(size * scale);
    texture->mipmaps = texture->repeat = false;
    texture->color = false;
    texture->gpu = std::make_shared<GpuTexture>();
    texture->gpu->name = gl::texture(pixels, GL_RGBA8);
    texture->gpu->size = pixels;
    target = gl::framebuffer(texture->gpu->name);
}

Canvas& Page::begin()
{
    canvas.begin(size, scale);
    return canvas;
}

void Page::finish()
{
    if (layer.holds(canvas)) return;
    const glm::ivec2 pixels = texture->gpu->size;
    layer.clear();
    layer.add(canvas, {0, 0}, {0, 0, double(pixels.x), double(pixels.y)});
    gl::BindFramebuffer(GL_FRAMEBUFFER, target);
    // Multiplied by its opacity, like everything the layer's programs put out.
    gl::ClearColor(ground.r * ground.a, ground.g * ground.a, ground.b * ground.a, ground.a);
    gl::Clear(GL_COLOR_BUFFER_BIT);
    layer.draw(pixels, true);
}
