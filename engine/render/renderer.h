#pragma once
#include "engine/render/collector.h"
#include "engine/render/darkroom.h"
#include "engine/render/shadows.h"
#include "engine/render/sky.h"
#include "engine/render/timer.h"
#include "engine/render/view.h"
#include "engine/scene/scene.h"

// Draws a scene as a view sees it. Everything a mesh, a material or a texture needs on the graphics processor
// is made when it is first drawn.
//
//     renderer.draw(scene, view);  // then 2D into view.picture, then
//     renderer.show(view, window.pixels());
class Renderer {
public:
    explicit Renderer(const std::filesystem::path& data);

    void draw(Scene&, View&);
    // Uploads what the tree below a node needs, up to 8 MB at a time, and compiles its programs as they will
    // be lit in that scene; true when all is there. Call it each frame for what comes into view later, or the
    // first frame that shows it takes long.
    bool prepare(const Node&, const Scene&, const ViewQuality&);

    void clear(View&, Color);  // a picture without a scene, for 2D alone
    void show(const View&, glm::ivec2 window);

    // What the last frame took.
    struct Counts {
        int draws = 0;
        size_t triangles = 0, nodes = 0, uploaded = 0;  // bytes
    } counts;
    GpuTimer timer;

    bool show_back_faces = false;  // in pink: for whoever looks for a wrong winding
    double seconds = 0;            // of the program; set each frame
    Programs programs;
    Sky sky;
    DepthRange depth;  // a test may ask for the ordinary one

private:
    void choose_programs(const Environment&, const ViewQuality&, bool lamps);
    bool prepare(const Node&, size_t& left);
    void write_frame(const Scene&, const View&);
    void whole_picture();
    void draw_slice(const Scene&, View&, double near, double far);
    void draw(std::span<const DrawCall>, const glm::mat4& projection, Programs::Pass);
    void set_material(const Linked&, const Material&);
    void set_blending(const Material&);

    Collector collector;
    Shadows shadows;
    Darkroom darkroom;
    std::set<const Linked*> fresh;
    gl::Buffer frame, rows;
    gl::VertexArray none;
    gl::Texture white, black;
};
