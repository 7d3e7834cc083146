#pragma once
#include "base/signal.h"
#include <SDL2/SDL_keycode.h>
#include <glm/vec2.hpp>
#include <string>

// What a hand does. Mouse and touch are one kind of event; places are in view units from the upper left
// corner.
struct Event {
    enum class Kind {
        press,
        drag,
        release,
        cancel,  // the gesture is over and must have no effect
        hover,   // the mouse moves with no button down
        wheel,
        pinch,
        key,
        key_up,
        text
    };

    Kind kind;
    int pointer = 0;  // 0: the mouse; each finger has a number of its own
    glm::dvec2 at{0}, moved{0};
    double factor = 1;    // wheel: notches, away from the hand positive; pinch: the change of distance
    bool twice = false;   // the second press of a double tap
    SDL_Keycode key = 0;  // SDLK_a …
    uint16_t with = 0;    // KMOD_SHIFT …, held when the key went down
    bool repeat = false;  // held down
    char text[32] = "";   // UTF-8
};

// Who may take an event, in this order. What one takes, the next never sees.
enum class Stage { application, auto_hide, panel, controls, world };

// Collects what happened since the last frame and hands it round. Tests push events of their own.
class Input {
public:
    // Returns whether it took the event. Ends with its connection.
    using Listener = std::function<bool(const Event&)>;
    [[nodiscard]] Connection listen(Stage, Listener);

    void push(const Event&);
    void dispatch();
    void cancel_all();  // every pointer that is down: the window lost the hand, or the screen changed

    // Window messages, answered by the application.
    Signal<> close, back, paused, resumed, low_memory;
    Signal<> ended;      // the system ends the program as soon as this is answered
    Signal<> uncovered;  // the window has lost its picture
    Signal<bool> focus;
    Signal<glm::ivec2> resized;  // pixels

    void text_input(bool on);  // letters for a text field, and a phone's keyboard

private:
    struct Slot {
        Stage stage;
        std::weak_ptr<Listener> call;
    };
    std::vector<Slot> slots;
    std::vector<Event> waiting, handled;
    std::vector<Event> down;  // the last event of each pointer that is pressed
};

// Turns the system's messages into events. `unit` is how many pixels a view unit has.
class SystemEvents {
public:
    explicit SystemEvents(Input&);
    ~SystemEvents();
    SystemEvents(const SystemEvents&) = delete;
    void collect(double unit, glm::dvec2 window_scale);

private:
    struct Tap {
        int pointer = -1;  // -1: none, or it became a stroke
        uint32_t time = 0;
        glm::dvec2 at{0};
    } last;
    Input& input;
    int number(int64_t finger);
    bool second_tap(int pointer, uint32_t time, glm::dvec2 at);
    void follow(int pointer, glm::dvec2 at);
    std::vector<int64_t> fingers;
};
