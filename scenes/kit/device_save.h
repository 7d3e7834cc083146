#pragma once
#include "base/folders.h"
#include "base/image.h"
#include <string>
#include <string_view>

// Puts certificates, photos and replays where the trainee finds them: a folder of ours in his Documents or
// Pictures, or, where there is none or it refuses, in the program's own data. Each save says where the file
// went.
namespace DeviceSave {

enum class Kind { documents, pictures };

struct SaveResult {
    bool ok = false;
    std::filesystem::path path;  // written or attempted
    bool shared = false;         // in Documents or Pictures
    std::string where;           // for the trainee
};

struct SequenceInfo {
    bool ok = false;  // the first picture is written
    std::filesystem::path dir;
    bool shared = false;
    std::string where;
};

struct Place {
    std::string sub_folder;
    std::string fallback = "saved";  // folder in the program's own data
    std::filesystem::path base;      // in place of Documents or Pictures, unless empty
};

std::string stamp();  // local date and time: 20310409_173005
std::string where_text(const std::filesystem::path& path, bool shared);

SaveResult save_bytes(
    const Folders&, const std::string& name, std::string_view bytes, Kind, const Place& place = {});

// Pictures numbered by the caller: the first opens the folder, save_jpg adds the others. It fails once the
// folder is gone: a new one would hold half a sequence.
SequenceInfo begin_sequence(const Folders&, const Image& first, const std::string& name,
    const std::string& sub_folder, const std::filesystem::path& base = {});
[[nodiscard]] bool save_jpg(
    const Image& image, const SequenceInfo& sequence, const std::string& name, double quality = 0.85);

}
