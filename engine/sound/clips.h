#pragma once
#include <filesystem>
#include <string>
#include <string_view>

// The packaged sound clips: raw 16-bit samples at 22,050 Hz, or the same packed.

// The samples of a clip's file, as bytes; empty when a packed one is damaged.
std::string decode(std::string_view file);

// Of a clip of the packaged data, such as "wash"; empty when it is missing or damaged.
std::string read_clip(const std::filesystem::path& data, std::string_view name);
