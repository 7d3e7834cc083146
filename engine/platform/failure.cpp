#include "engine/platform/failure.h"
#include "base/names.h"
#include <SDL2/SDL.h>
#include <cstdlib>
#include <fmt/format.h>

void show_failure(const std::string& why, bool box)
{
    fmt::print(stderr, "{}\n", why);
    if (box) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, Names::APP, why.c_str(), nullptr);
}

void give_up(const std::string& why)
{
    SDL_Window* window = SDL_GL_GetCurrentWindow();
    show_failure(why, window && !(SDL_GetWindowFlags(window) & SDL_WINDOW_HIDDEN));
    std::abort();
}
