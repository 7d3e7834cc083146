#pragma once
#include <cstdlib>
#include <filesystem>
#include <string>

// An empty folder of the test's own, gone with it.
struct TempFolder {
    std::filesystem::path path;

    TempFolder()
    {
        std::string name = std::filesystem::temp_directory_path() / "tarne_test_XXXXXX";
        if (char* made = mkdtemp(name.data())) path = made;
    }
    ~TempFolder() { std::filesystem::remove_all(path); }
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    std::filesystem::path operator/(const std::filesystem::path& file) const { return path / file; }
};
