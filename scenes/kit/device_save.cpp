#include "scenes/kit/device_save.h"
#include "base/file.h"
#include "base/local_time.h"
#include "base/names.h"

namespace fs = std::filesystem;

namespace DeviceSave {

std::string stamp()
{
    const std::tm now = local_time();
    char text[32];
    std::strftime(text, sizeof text, "%Y%m%d_%H%M%S", &now);
    return text;
}

static fs::path shared_base(const Folders& folders, Kind kind)
{
    return (kind == Kind::documents ? folders.documents : folders.pictures).value_or("");
}

// "Documents / TARNE / certificate.pdf"
std::string where_text(const fs::path& path, bool shared)
{
    if (!shared) return "the app's own storage: " + fs::absolute(path).string();
    fs::path before;
    std::string text;
    for (const fs::path& part : path) {
        if (text.empty() && part == Names::FOLDER)
            text = before.string() + " / " + part.string();
        else if (!text.empty())
            text += " / " + part.string();
        before = part;
    }
    return text.empty() ? path.parent_path().filename().string() + " / " + path.filename().string() : text;
}

// Two trainees may be done in the same second, in one shared folder.
static fs::path unused(const fs::path& wanted)
{
    fs::path path = wanted;
    std::error_code error;
    for (int n = 2; fs::exists(path, error); ++n) {
        path = wanted.parent_path() / wanted.stem();
        path += "_" + std::to_string(n), path += wanted.extension();
    }
    return path;
}

SaveResult save_bytes(
    const Folders& folders, const std::string& name, std::string_view bytes, Kind kind, const Place& place)
{
    fs::path base = place.base.empty() ? shared_base(folders, kind) : place.base;
    if (!base.empty()) {
        fs::path path = unused(base / Names::FOLDER / path_of(place.sub_folder) / path_of(name));
        if (commit(path, bytes)) return {true, path, true, where_text(path, true)};
    }
    fs::path path = unused(folders.user / place.fallback / path_of(place.sub_folder) / path_of(name));
    bool ok = commit(path, bytes);
    return {ok, path, false, ok ? where_text(path, false) : "nowhere — the file could not be written"};
}

bool save_jpg(const Image& image, const SequenceInfo& sequence, const std::string& name, double quality)
{
    std::string bytes = jpeg(image, quality);
    return !bytes.empty() && write_file(sequence.dir / path_of(name), bytes);
}

static SequenceInfo begin_in(const fs::path& dir, bool shared, const Image& first, const std::string& name)
{
    SequenceInfo s{false, dir, shared, where_text(dir, shared)};
    std::error_code error;
    fs::create_directories(dir, error);
    s.ok = save_jpg(first, s, name);
    return s;
}

SequenceInfo begin_sequence(const Folders& folders, const Image& first, const std::string& name,
    const std::string& sub_folder, const fs::path& other_base)
{
    fs::path base = other_base.empty() ? shared_base(folders, Kind::pictures) : other_base;
    if (!base.empty()) {
        SequenceInfo s = begin_in(base / Names::FOLDER / sub_folder, true, first, name);
        if (s.ok) return s;
    }
    return begin_in(folders.user / "replays" / sub_folder, false, first, name);
}

}
