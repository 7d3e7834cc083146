#include "base/names.h"
#include "base/options.h"
#include "base/text.h"
#include "gallery/gallery.h"
#include "solo.h"
#include <fmt/format.h>

int main(int argc, char** argv)
{
    std::string gallery, only, shot, size = "1280x720";
    bool es = false, mobile = false, help = false;
    WorldArguments world;
    std::vector<Option> options{
        {"gallery", &gallery, "write the gallery's pictures into this folder, without a display"},
        {"shot", &shot, "write one picture of an exercise into this file, without a display"},
        {"only", &only, "just these pages, separated by commas"},
        {"window", &size, "its size in pixels"},
        {"mobile", &mobile, "as on a phone"},
        {"es", &es, "draw with OpenGL ES 3.0"},
        {"help", &help, "this list"},
    };
    for (const Option& o : world.options()) options.push_back(o);
    if (auto wrong = read_options(options, std::span(argv, size_t(argc)))) {
        fmt::print(stderr, "{}\n", *wrong);
        return 2;
    }
    if (help) return fmt::print("{}", option_help(options)), 0;

    Engine::Settings settings{
        .window = {.title = Names::FOLDER, .headless = !gallery.empty() || !shot.empty(), .es = es},
        .phone = mobile};
    auto parts = split(size, 'x');
    auto w = parse_whole(parts[0]), h = parse_whole(parts.back());
    if (parts.size() != 2 || !w || !h || *w < 16 || *h < 16 || *w > 16384 || *h > 16384)
        return fmt::print(stderr, "--window={} is no size\n", size), 2;
    settings.window.size = {int(*w), int(*h)};

    std::string error;
    auto engine = Engine::start(settings, error);
    if (!engine) {
        fmt::print(stderr, "{}\n", error);
        return 1;
    }
    if (gallery.empty() && only.empty()) return sail_alone(*engine, world, shot);
    std::vector<std::string> pages;
    if (!only.empty())
        for (auto name : split(only, ',')) pages.emplace_back(name);
    return run_gallery(*engine, gallery, pages) ? 0 : 2;
}
