#pragma once
#include <optional>
#include <string>
#include <string_view>

// Zstandard. Nothing when the bytes are damaged or hold more than `most`.
std::optional<std::string> unpack(std::string_view packed, size_t most);
std::string pack(std::string_view bytes);
