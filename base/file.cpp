#include "base/file.h"
#include <fstream>
#ifdef _WIN32
#include <chrono>
#include <thread>
#endif

std::filesystem::path path_of(std::string_view utf8)
{
    return std::u8string(utf8.begin(), utf8.end());
}

std::optional<std::string> read_file(const std::filesystem::path& path, size_t most)
{
    std::error_code error;
    if (!std::filesystem::is_regular_file(path, error)) return {};
    std::ifstream in(path, std::ios::binary);
#ifdef _WIN32  // a virus scanner or a backup may hold it for a moment
    for (int tries = 0; !in && tries < 20; ++tries) {
        std::this_thread::sleep_for(std::chrono::milliseconds(25));
        in.open(path, std::ios::binary);
    }
#endif
    std::string bytes;
    const auto size = std::filesystem::file_size(path, error);  // 0 for what the system makes up when asked
    if (!error && size <= most) bytes.reserve(size);
    for (char part[1 << 16]; in;) {
        in.read(part, sizeof part);
        bytes.append(part, size_t(in.gcount()));
        if (bytes.size() > most) return {};
    }
    if (!in.eof()) return {};
    return bytes;
}

bool write_file(const std::filesystem::path& path, std::string_view bytes)
{
    std::ofstream out(path, std::ios::binary | std::ios::trunc);
    if (!out) return false;
    out.write(bytes.data(), std::streamsize(bytes.size()));
    out.close();
    if (out) return true;
    std::error_code error;
    std::filesystem::remove(path, error);
    return false;
}
