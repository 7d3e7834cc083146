#include "engine/platform/input.h"
#include <SDL2/SDL.h>
#include <algorithm>
#include <glm/geometric.hpp>
#ifdef _WIN32
#include <SDL2/SDL_syswm.h>
#endif

using Kind = Event::Kind;

Connection Input::listen(Stage stage, Listener call)
{
    auto held = std::make_shared<Listener>(std::move(call));
    std::erase_if(slots, [](auto& s) { return s.call.expired(); });
    auto at = std::upper_bound(
        slots.begin(), slots.end(), stage, [](Stage a, const Slot& b) { return a < b.stage; });
    slots.insert(at, {stage, held});
    return Connection(std::move(held));
}

void Input::push(const Event& e)
{
    waiting.push_back(e);
}

void Input::dispatch()
{
    std::swap(waiting, handled);
    for (const Event& e : handled) {
        if (e.kind == Kind::press || e.kind == Kind::drag || e.kind == Kind::release
            || e.kind == Kind::cancel) {
            std::erase_if(down, [&](auto& d) { return d.pointer == e.pointer; });
            if (e.kind == Kind::press || e.kind == Kind::drag) down.push_back(e);
        }
        for (size_t i = 0; i < slots.size(); ++i)  // a listener may connect others
            if (auto call = slots[i].call.lock(); call && (*call)(e)) break;
    }
    handled.clear();
}

void Input::cancel_all()
{
    for (Event e : down) {
        e.kind = Kind::cancel;
        waiting.push_back(e);
    }
}

void Input::text_input(bool on)
{
    (on ? SDL_StartTextInput : SDL_StopTextInput)();
}

#ifdef _WIN32
// A shutdown closes no window: it tells each, and ends its program after the answer. SDL only hands that on.
static int hear_system(void* input, SDL_Event* e)
{
    if (e->type != SDL_SYSWMEVENT) return 1;
    const auto& message = e->syswm.msg->msg.win;
    if (message.msg == WM_ENDSESSION && message.wParam) static_cast<Input*>(input)->ended();
    return 0;
}

SystemEvents::SystemEvents(Input& to)
    : input(to)
{
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    SDL_SetEventFilter(hear_system, &input);
}

SystemEvents::~SystemEvents()
{
    SDL_SetEventFilter(nullptr, nullptr);
}
#else
SystemEvents::SystemEvents(Input& to)
    : input(to)
{
}
SystemEvents::~SystemEvents() = default;
#endif

int SystemEvents::number(int64_t finger)
{
    auto at = std::find(fingers.begin(), fingers.end(), finger);
    if (at == fingers.end()) at = std::find(fingers.begin(), fingers.end(), 0);
    if (at == fingers.end()) at = fingers.insert(at, 0);
    *at = finger;
    return int(at - fingers.begin()) + 1;
}

bool SystemEvents::second_tap(int pointer, uint32_t time, glm::dvec2 at)
{
    bool second = last.pointer >= 0 && time - last.time < 350 && glm::distance(at, last.at) < 30;
    last = {second ? -1 : pointer, time, at};
    return second;
}

// A stroke is no tap: of quick ones over a list, or round the ship, each counts for itself.
void SystemEvents::follow(int pointer, glm::dvec2 at)
{
    if (pointer == last.pointer && glm::distance(at, last.at) > 14) last.pointer = -1;
}

// The row of digits gives them on every keyboard, also where they need Shift: French, Czech.
static SDL_Keycode meant(const SDL_Keysym& k)
{
    const auto digit = [&k](SDL_Scancode one) { return k.scancode >= one && k.scancode < one + 9; };
    if (digit(SDL_SCANCODE_1)) return '1' + (k.scancode - SDL_SCANCODE_1);
    if (digit(SDL_SCANCODE_KP_1) && k.mod & KMOD_NUM) return '1' + (k.scancode - SDL_SCANCODE_KP_1);
    // A Greek or Russian letter shares its key with the Latin one of that place.
    constexpr SDL_Keycode LAST_LATIN = 0x24f;
    const bool of_another_alphabet = k.sym > LAST_LATIN && !(k.sym & SDLK_SCANCODE_MASK);
    if (of_another_alphabet && k.scancode >= SDL_SCANCODE_A && k.scancode <= SDL_SCANCODE_Z)
        return SDLK_a + (k.scancode - SDL_SCANCODE_A);
    return k.sym;
}

void SystemEvents::collect(double unit, glm::dvec2 scale)
{
    glm::dvec2 k = scale / unit;  // from the system's points to view units
    for (SDL_Event e; SDL_PollEvent(&e);) {
        switch (e.type) {
        case SDL_QUIT:  // the session ends, or somebody stops the program from outside
            input.ended(), input.close();
            break;
        case SDL_APP_DIDENTERBACKGROUND:
            input.paused();
            break;
        case SDL_APP_WILLENTERFOREGROUND:
            input.resumed();
            break;
        case SDL_APP_LOWMEMORY:
            input.low_memory();
            break;
        case SDL_WINDOWEVENT:
            if (e.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) {
                int w = 0, h = 0;
                SDL_GL_GetDrawableSize(SDL_GetWindowFromID(e.window.windowID), &w, &h);
                input.resized({w, h});
            }
            if (e.window.event == SDL_WINDOWEVENT_EXPOSED) input.uncovered();
            if (e.window.event == SDL_WINDOWEVENT_CLOSE) input.close();
            if (e.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) input.focus(true);
            if (e.window.event == SDL_WINDOWEVENT_FOCUS_LOST) input.cancel_all(), input.focus(false);
            break;
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP: {
            if (e.button.button != SDL_BUTTON_LEFT) break;
            bool press = e.type == SDL_MOUSEBUTTONDOWN;
            glm::dvec2 at = glm::dvec2(e.button.x, e.button.y) * k;
            input.push({press ? Kind::press : Kind::release, 0, at, {}, 1,
                press && e.button.clicks % 2 == 0 && last.pointer >= 0});
            if (press) last = {0, e.button.timestamp, at};
            break;
        }
        case SDL_MOUSEMOTION: {
            const bool drag = e.motion.state & SDL_BUTTON_LMASK;
            const glm::dvec2 at = glm::dvec2(e.motion.x, e.motion.y) * k;
            if (drag) follow(0, at);
            input.push(
                {drag ? Kind::drag : Kind::hover, 0, at, glm::dvec2(e.motion.xrel, e.motion.yrel) * k});
            break;
        }
        case SDL_MOUSEWHEEL:
            input.push(
                {Kind::wheel, 0, glm::dvec2(e.wheel.mouseX, e.wheel.mouseY) * k, {}, e.wheel.preciseY});
            break;
        case SDL_MULTIGESTURE:
            if (e.mgesture.numFingers == 2 && e.mgesture.touchId == SDL_MOUSE_TOUCHID)
                input.push({Kind::pinch, 0, {}, {}, 1 + double(e.mgesture.dDist) * 4});
            break;
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP: {
            int w = 0, h = 0;
            if (SDL_Window* window = SDL_GetWindowFromID(e.tfinger.windowID))
                SDL_GetWindowSize(window, &w, &h);
            glm::dvec2 size = glm::dvec2(w, h) * k, at = glm::dvec2(e.tfinger.x, e.tfinger.y) * size;
            bool press = e.type == SDL_FINGERDOWN, release = e.type == SDL_FINGERUP;
            int n = number(e.tfinger.fingerId + 1);
            if (release) fingers[size_t(n - 1)] = 0;
            if (!press) follow(n, at);
            input.push({press ? Kind::press
                    : release ? Kind::release
                              : Kind::drag,
                n, at, glm::dvec2(e.tfinger.dx, e.tfinger.dy) * size, 1,
                press && second_tap(n, e.tfinger.timestamp, at)});
            break;
        }
        case SDL_KEYDOWN:
        case SDL_KEYUP:
            if (e.key.keysym.sym == SDLK_AC_BACK && e.type == SDL_KEYDOWN) input.back();
            input.push({.kind = e.type == SDL_KEYDOWN ? Kind::key : Kind::key_up,
                .key = meant(e.key.keysym),
                .with = e.key.keysym.mod,
                .repeat = e.key.repeat != 0});
            break;
        case SDL_TEXTINPUT: {
            Event text{.kind = Kind::text};
            SDL_strlcpy(text.text, e.text.text, sizeof text.text);
            input.push(text);
            break;
        }
        default:
            break;
        }
    }
}
