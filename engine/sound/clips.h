#pragma once
#include <filesystem>
#include <map>
#include <span>
#include <string>
#include <string_view>

// The packaged sound clips: raw 16-bit samples at 22,050 Hz, or the same packed.

// The samples of a clip's file, as bytes; empty when a packed one is damaged.
std::string decode(std::string_view file);

struct Clips {
    using Decoded = std::map<std::string, std::string>;  // by path, such as audio/wash.pcm

    std::filesystem::path data;  // the packaged data
    Decoded pending;             // decoded at the start and not yet taken

    // Every count-th clip of the list from `lane` on. Reads nothing but its arguments, so it may run as a
    // job; put what it returns into `pending` on the frame thread.
    static Decoded warm(
        const std::filesystem::path& data, std::span<const std::string_view> names, int lane, int count);

    // Hands a decoded clip over once; after that, and when there is none, it reads the file. Empty when that
    // is missing.
    std::string take(const std::string& path);
};
