#pragma once
#include "engine/canvas/canvas.h"
#include "engine/render/gl_names.h"
#include <memory>

// Canvases laid over each other, drawn at once: one draw, and one more for each image among them. What hasn't
// changed is neither copied nor uploaded again.
//
//     layer.clear();
//     layer.add(canvas, {x, y}, clip);
//     layer.draw(window_pixels);
class Layer {
public:
    Layer();
    ~Layer();

    void clear();
    // `at` and `clip` in real pixels. The tint multiplies all colours, opacity included.
    void add(const Canvas&, glm::ivec2 at, const Rect& clip, Color tint = WHITE);

    bool holds(const Canvas&) const;  // just that, untinted and whole, and no image that may have changed

    // Into the bound framebuffer. A texture's first row is the top one, a window's the lowest.
    void draw(glm::ivec2 pixels, bool into_texture = false);

    int draws() const { return int(batches.size()); }
    int triangles() const { return int(indices.size() / 3); }

private:
    struct Gpu;

    std::vector<Canvas::Vertex> vertices;
    std::vector<uint32_t> indices;
    std::vector<Canvas::Batch> batches;
    bool changed = false;
    std::unique_ptr<Gpu> gpu;
};

// A canvas shown as an image: on a screen in the wheelhouse, in the HUD, in a photo. Drawn only on request.
//
//     Page radar({560, 490}, 1.5);
//     draw_radar(radar.begin());
//     radar.finish();
//     material->texture = radar.texture;
class Page {
public:
    explicit Page(dvec2 size, double scale = 1, Color ground = BLACK);  // CLEAR: see-through

    Canvas& begin();  // anew; also to be drawn on by others until finish()
    void finish();    // makes the picture

    const TexturePtr texture;
    const dvec2 size;  // units; the picture has `scale` times as many pixels

private:
    double scale;
    Color ground;
    Canvas canvas;
    Layer layer;
    gl::Framebuffer target;
};
