#pragma once
#include <glm/vec2.hpp>
#include <memory>
#include <string>

struct SDL_Window;

struct WindowSettings {
    std::string title;
    glm::ivec2 size{1280, 720};  // pixels
    glm::ivec2 least{0};         // no smaller by the trainee's hand
    bool headless = false;       // draws without a display, on the software renderer
    bool es = false;             // OpenGL ES 3.0 instead of 3.3 core
    bool vsync = true;
};

// The one window with its OpenGL context, current on the thread that opened it. Its functions are in
// engine/render/gl.h and ready when open() returns.
class Window {
public:
    // On failure nothing, and `error` says why in words for the trainee.
    static std::unique_ptr<Window> open(const WindowSettings&, std::string& error);
    ~Window();
    Window(const Window&) = delete;

    glm::ivec2 pixels() const;  // what the framebuffer measures
    void set_title(const std::string&);
    void set_vsync(bool);   // off: a picture needn't wait for the screen
    double period() const;  // s between two pictures of its screen; 0: unknown
    void swap();

    const bool es, headless;
    SDL_Window* const sdl;

private:
    Window(const WindowSettings&, SDL_Window*, void* context);
    void* context;
};
