#include "engine/platform/input.h"
#include <SDL2/SDL.h>
#include <gtest/gtest.h>

using Kind = Event::Kind;

// What an earlier stage takes, a later one never sees, whoever listened first.
TEST(Input, GoesThroughItsStages)
{
    Input input;
    std::string log;
    bool panel_open = false;
    auto listen = [&](Stage s, const char* name, auto takes) {
        return input.listen(s, [&log, name, takes](const Event& e) { return log += name, takes(e); });
    };
    auto world = listen(Stage::world, "w", [](auto&) { return false; });
    auto controls = listen(Stage::controls, "c", [](auto& e) { return e.at.x < 100; });
    {
        auto panel = listen(Stage::panel, "p", [&](auto&) { return panel_open; });
        input.push({Kind::press, 1, {50, 0}});
        input.push({Kind::press, 2, {500, 0}});
        input.dispatch();
        EXPECT_EQ(log, "pcpcw");
        panel_open = true, log.clear();
        input.push({Kind::drag, 2, {510, 0}});
        input.dispatch();
        EXPECT_EQ(log, "p");
    }
    log.clear();
    input.cancel_all();
    input.dispatch();
    EXPECT_EQ(log, "ccw") << "both fingers were down";
    log.clear();
    input.cancel_all();
    input.dispatch();
    EXPECT_EQ(log, "");
}

// On a French keyboard the key of the 5 gives "(", on a Russian one that of the W "ц", and a number pad has
// its digits only with Num Lock on.
TEST(Input, KeysMeanTheSameOnEveryKeyboard)
{
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_EVENTS), 0);
    const struct {
        SDL_Keysym pressed;
        SDL_Keycode heard;
    } cases[] = {
        {{SDL_SCANCODE_5, SDLK_LEFTPAREN, 0, 0}, SDLK_5},
        {{SDL_SCANCODE_KP_3, SDLK_KP_3, KMOD_NUM, 0}, SDLK_3},
        {{SDL_SCANCODE_KP_3, SDLK_KP_3, 0, 0}, SDLK_KP_3},
        {{SDL_SCANCODE_Z, SDLK_w, 0, 0}, SDLK_w},
        {{SDL_SCANCODE_W, 0x446, 0, 0}, SDLK_w},
        {{SDL_SCANCODE_RIGHT, SDLK_RIGHT, 0, 0}, SDLK_RIGHT},
    };
    Input input;
    SDL_Keycode heard = 0;
    auto world = input.listen(Stage::world, [&](const Event& e) { return heard = e.key, true; });
    for (const auto& c : cases) {
        SDL_Event e{};
        e.type = SDL_KEYDOWN, e.key.keysym = c.pressed;
        SDL_PushEvent(&e);
        SystemEvents(input).collect(1, {1, 1});
        input.dispatch();
        EXPECT_EQ(heard, c.heard);
    }
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

// Two quick taps are a double tap; two quick strokes over a list begin at the same place, too, and aren't.
TEST(Input, AStrokeIsNoTap)
{
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_EVENTS), 0);
    for (const bool stroke : {false, true}) {
        Input input;
        SystemEvents events(input);
        int twice = 0;
        auto world = input.listen(Stage::world, [&](const Event& e) { return twice += e.twice, true; });
        for (int clicks : {1, 2}) {
            SDL_Event e{};
            e.type = SDL_MOUSEBUTTONDOWN, e.button.button = SDL_BUTTON_LEFT, e.button.clicks = Uint8(clicks);
            SDL_PushEvent(&e);
            e = {}, e.type = SDL_MOUSEMOTION, e.motion.state = SDL_BUTTON_LMASK, e.motion.y = stroke ? 90 : 3;
            SDL_PushEvent(&e);
        }
        events.collect(1, {1, 1});
        input.dispatch();
        EXPECT_EQ(twice, !stroke);
    }
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}
