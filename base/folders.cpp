#include "base/folders.h"
#include "base/names.h"
#include "base/text.h"
#include <cstdlib>
#include <fstream>
#include <string>
#ifdef _WIN32
#include <shlobj.h>
#else
#include <pwd.h>
#include <unistd.h>
#endif

namespace fs = std::filesystem;

void read_user_dirs(Folders& folders, const fs::path& file, const fs::path& home)
{
    // lines such as XDG_PICTURES_DIR="$HOME/Pictures"
    std::ifstream in(file);
    for (std::string line; std::getline(in, line);) {
        std::string_view text = trim(line);
        auto& folder = text.starts_with("XDG_DOCUMENTS_DIR=") ? folders.documents : folders.pictures;
        if (&folder == &folders.pictures && !text.starts_with("XDG_PICTURES_DIR=")) continue;
        text.remove_prefix(text.find('=') + 1);
        if (text.size() < 2 || text.front() != '"' || text.back() != '"') continue;
        text = text.substr(1, text.size() - 2);
        fs::path path = text;
        if (text.starts_with("$HOME")) path = home / text.substr(text.starts_with("$HOME/") ? 6 : 5);
        bool switched_off
            = path.lexically_normal() == (home / "").lexically_normal();  // how the desktop says none
        if (path.is_absolute() && !switched_off) folder = path;
    }
}

#ifdef __linux__
static fs::path from_environment(const char* name, const fs::path& otherwise)
{
    const char* value = std::getenv(name);
    return value && fs::path(value).is_absolute() ? fs::path(value) : otherwise;
}

// Started without HOME, as from another user's script, the system still knows it.
static fs::path home_folder()
{
    const passwd* user = getpwuid(getuid());
    return from_environment("HOME", user ? user->pw_dir : "/");
}

Folders system_folders()
{
    std::error_code error;
    const fs::path home = home_folder();
    Folders f;
    f.data = fs::read_symlink("/proc/self/exe", error).parent_path() / "data";
    f.user = from_environment("XDG_DATA_HOME", home / ".local/share") / Names::DATA_FOLDER;
    read_user_dirs(f, from_environment("XDG_CONFIG_HOME", home / ".config") / "user-dirs.dirs", home);
    return f;
}
#elif defined(_WIN32)
static std::optional<fs::path> known_folder(const KNOWNFOLDERID& id)
{
    PWSTR text = nullptr;
    std::optional<fs::path> path;
    if (SUCCEEDED(SHGetKnownFolderPath(id, KF_FLAG_DEFAULT, nullptr, &text))) path = text;
    CoTaskMemFree(text);
    return path;
}

Folders system_folders()
{
    std::wstring program(32768, 0);
    program.resize(GetModuleFileNameW(nullptr, program.data(), DWORD(program.size())));
    Folders f;
    f.data = fs::path(program).parent_path() / "data";
    f.user = known_folder(FOLDERID_RoamingAppData).value_or(fs::temp_directory_path()) / Names::DATA_FOLDER;
    f.documents = known_folder(FOLDERID_Documents);
    f.pictures = known_folder(FOLDERID_Pictures);
    return f;
}
#endif
