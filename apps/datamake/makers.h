#pragma once
#include <filesystem>
#include <span>
#include <string>
#include <string_view>

// What a maker gets: the project's sources to read and the data folder to write. Data comes out bit for bit
// the same on every machine: base/same_math.h and base/random.h in place of the standard library's.
struct Making {
    std::string name;  // as the build calls it
    std::filesystem::path sources, data;
    std::string fault;  // the first thing that failed, as a sentence; the build stops and shows it

    void write(std::string_view file, std::string_view bytes);
    void write(std::string_view file, std::span<const int16_t> samples);
    void fail(std::string_view sentence);
};

void make_ui_sounds(Making& making);
void make_menu_music(Making& making);
void make_ship_sounds(Making& making);
void make_speech_model(Making& making);
void make_crew_lines(Making& making);
void make_logo(Making& making);
void make_steel_grain(Making& making);
void make_sea_slopes(Making& making);
void make_sea_patches(Making& making);
void make_clouds(Making& making);
void make_woods(Making& making);
void cut_coasts(Making& making);
void make_port(Making& making);
void freeze_grids(Making& making);
