#pragma once
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

// A path from our own text, which is UTF-8 on every system. Made from a std::string, Windows would take each
// byte for a letter.
std::filesystem::path path_of(std::string_view utf8);

// Whole files as bytes.

// Nothing when it can't be read or is larger than `most`.
std::optional<std::string> read_file(const std::filesystem::path& path, size_t most = 256 << 20);

// For what may be lost. A failed write leaves no half file behind.
[[nodiscard]] bool write_file(const std::filesystem::path& path, std::string_view bytes);

// For what may not: replaces the file at once or not at all, and has it on the disk when it returns true.
// Makes the folder too.
[[nodiscard]] bool commit(const std::filesystem::path& target, std::string_view bytes);
