// datamake NAME SOURCES DATA: makes one kind of packaged data. The build calls it, see cmake/data.cmake.
#include "apps/datamake/makers.h"
#include "base/file.h"
#include "sim/port/ports.h"
#include <fmt/format.h>

// A row here and a made(…) line in CMakeLists.txt. Each port is made under its own name.
const std::pair<std::string_view, void (*)(Making&)> makers[] = {
    {"ui_sounds", make_ui_sounds}, {"menu_music", make_menu_music}, {"ship_sounds", make_ship_sounds},
    {"speech_model", make_speech_model}, {"crew_lines", make_crew_lines}, {"logo", make_logo},
    {"steel_grain", make_steel_grain}, {"sea_slopes", make_sea_slopes}, {"sea_patches", make_sea_patches},
    {"clouds", make_clouds}, {"woods", make_woods},
    {"coasts", cut_coasts},    // by hand, from the npm package world-atlas
    {"freeze", freeze_grids},  // by hand, after a port's depths have changed
};

void Making::write(std::string_view file, std::string_view bytes)
{
    auto path = data / file;
    std::error_code error;
    std::filesystem::create_directories(path.parent_path(), error);
    if (!write_file(path, bytes)) fail(fmt::format("{} can't be written.", path.string()));
}

// 16 bits, the lower byte first
void Making::write(std::string_view file, std::span<const int16_t> samples)
{
    std::string bytes;
    for (int16_t s : samples) bytes += char(s & 255), bytes += char(s >> 8);
    write(file, bytes);
}

void Making::fail(std::string_view sentence)
{
    if (fault.empty()) fault = sentence;
}

static auto maker(std::string_view name) -> void (*)(Making&)
{
    for (auto [called, make] : makers)
        if (called == name) return make;
    for (const PortEntry& port : PORTS)
        if (port.id == name) return make_port;
    return nullptr;
}

int main(int argc, char** argv)
{
    if (auto make = argc == 4 ? maker(argv[1]) : nullptr) {
        Making making{argv[1], argv[2], argv[3], {}};
        make(making);
        if (making.fault.empty()) return 0;
        fmt::print(stderr, "{}: {}\n", making.name, making.fault);
        return 1;
    }
    fmt::print(stderr, "datamake NAME SOURCES DATA, with one of the names\n");
    for (auto [name, make] : makers) fmt::print(stderr, "  {}\n", name);
    for (const PortEntry& port : PORTS) fmt::print(stderr, "  {}\n", port.id);
    return 2;
}
