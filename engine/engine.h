#pragma once
#include "base/folders.h"
#include "engine/frame/frame.h"
#include "engine/platform/input.h"
#include "engine/platform/window.h"
#include "engine/render/view.h"
#include "engine/sound/output.h"

struct Node;
class Renderer;
struct Scene;

// What the program does in a frame. Called in this order, once each.
struct Application {
    virtual ~Application() = default;
    virtual void update(double /*dt*/) { }  // replay, application, world, sky
    virtual void layout() { }  // ticks of controls, their layout, canvases that asked for a redraw
    virtual Scene* scene() { return nullptr; }  // null: nothing but 2D
    virtual void draw_over(View&) { }           // 2D, into view.picture
};

// Owns window, input, time, renderer and sound; main makes one and hands it down by reference.
//
//     std::string error;
//     auto engine = Engine::start({.window = {.title = "…"}}, error);
//     while (engine->running) engine->run_frame(application);
class Engine {
public:
    struct Settings {
        WindowSettings window;
        bool phone = false;  // sizes as on a phone
        Folders folders = system_folders();
    };
    static std::unique_ptr<Engine> start(const Settings&, std::string& error);
    ~Engine();

    void run_frame(Application&);

    // All 2D is counted in view units: a phone shows at least 900 x 420 of them, on a PC a unit is a pixel up
    // to 1080 lines and height / 1080 above; no window shows fewer than a phone.
    double unit(glm::ivec2 pixels) const;  // pixels a view unit
    double unit() const { return unit(view.size); }
    glm::dvec2 size() const { return glm::dvec2(view.size) / unit(); }

    Folders folders;
    bool phone;
    std::unique_ptr<Window> window;
    Input input;
    Frame frame;
    const std::unique_ptr<Renderer> renderer;
    Mixer mixer;
    View view;  // the window's
    bool running = true;
    bool draws_3d = true;  // off: 2D goes on over black

private:
    Engine(const Settings&, std::unique_ptr<Window>);
    SystemEvents events;
    Connection uncovered;
    SoundOutput sound;
};

// co_await upload(engine, scene, quality); brings a scene to the graphics processor, so many slices a frame
// as don't make it long, and then the first picture of it isn't either. The scene must outlive the task.
Task upload(Engine&, const Scene&, ViewQuality);
