#pragma once
#include <filesystem>
#include <optional>

// Where files lie. Handed to whoever reads or writes, so that a test never touches a real user's files.
struct Folders {
    std::filesystem::path data;  // packaged, read only: "data" beside the program
    std::filesystem::path user;  // settings, scores, careers; made when first needed
    std::optional<std::filesystem::path> documents, pictures;  // shared with the user's other programs
};

Folders system_folders();

// Documents and Pictures as the desktop's own file names them; a folder it doesn't name isn't there.
void read_user_dirs(Folders& folders, const std::filesystem::path& file, const std::filesystem::path& home);
