#include "scenes/speaker/crew_bank.h"
#include "base/image.h"
#include "base/sha256.h"
#include "base/text.h"
#include <algorithm>
#include <cstring>
#include <fstream>
#include <nlohmann/json.hpp>

namespace {

constexpr size_t HEADER = 3446;                    // bytes of the first pages that all Ogg clips share
constexpr uint64_t LONGEST = 25 * CrewBank::RATE;  // samples
constexpr uint32_t PNG_PIECE = 959600206;
constexpr std::string_view DIGITS[]
    = {"zero", "one", "two", "three", "four", "five", "six", "seven", "eight", "nine"};

uint32_t number(std::string_view bytes, size_t at)
{
    uint32_t n = 0;
    for (int i = 3; i >= 0; --i) n = n << 8 | uint8_t(bytes[at + size_t(i)]);
    return n;
}

std::vector<int16_t> samples(std::string_view bytes)
{
    std::vector<int16_t> all(bytes.size() / 2);
    for (size_t i = 0; i < all.size(); ++i)
        all[i] = int16_t(uint8_t(bytes[2 * i]) | uint8_t(bytes[2 * i + 1]) << 8);
    return all;
}

// Its size, as it says itself, before anything is made of it
bool small_png(std::string_view png)
{
    if (png.size() < 24) return false;
    const auto side = [&](size_t at) {
        return uint64_t(uint8_t(png[at])) << 24 | uint64_t(uint8_t(png[at + 1])) << 16
            | uint64_t(uint8_t(png[at + 2])) << 8 | uint8_t(png[at + 3]);
    };
    return side(16) * side(20) <= LONGEST;
}

// The three digit words of a course
std::vector<std::string> course_words(std::string_view text)
{
    std::vector<std::string> words;
    for (std::string_view w : split(text, '-')) words.emplace_back(w);
    const auto value = [](std::string_view w) { return std::ranges::find(DIGITS, w) - DIGITS; };
    if (words.size() != 3 || std::ranges::any_of(words, [&](auto& w) { return value(w) > 9; })) return {};
    return value(words[0]) * 10 + value(words[1]) < 36 ? words : std::vector<std::string>{};
}

}

CrewBank::CrewBank(std::filesystem::path file)
    : path(std::move(file))
{
    if (!examine()) index.clear(), base = 0;
}

bool CrewBank::examine()
{
    std::ifstream in(path, std::ios::binary | std::ios::ate);
    if (!in) return false;
    const size_t size = size_t(in.tellg());
    std::string head(8, 0);
    in.seekg(0).read(head.data(), 8);
    const bool packed = head.starts_with("CRW2");
    const size_t n = in ? number(head, 4) : 0;
    if ((!packed && !head.starts_with("CRW1")) || n < 16 || n > 500'000 || 8 + n >= size) return false;
    std::string text(n, 0);
    in.read(text.data(), std::streamsize(n));
    const auto json = nlohmann::json::parse(text, nullptr, false);
    if (!json.is_object() || json.empty()) return false;
    for (const auto& [id, e] : json.items()) {
        if (!e.is_array() || e.size() != 3
            || !std::ranges::all_of(e, [](auto& v) { return v.is_number_unsigned(); }))
            return false;
        const size_t offset = e[0], length = e[1];
        if (length < 200 || length > 1'800'000 || offset > size || 8 + n + offset + length > size)
            return false;
        index.emplace(id, Entry{offset, length, e[2] == 1});
    }
    if (packed) {
        header.resize(HEADER);
        if (!in.read(header.data(), HEADER) || !header.starts_with("OggS")) return false;
    }
    base = 8 + n;
    return true;
}

std::string CrewBank::key(std::string_view role, std::string_view words)
{
    return std::string(role) + "_" + sha256(lower(trim(words))).substr(0, 16);
}

std::vector<std::string> CrewBank::pieces(std::string_view role, std::string_view words)
{
    std::string text(words);
    if (role == "lookout" && text.starts_with("Sir, ") && text.ends_with('.')) {
        text.pop_back();
        const size_t comma = text.rfind(", ");
        return {"@" + text.substr(0, comma), "@" + text.substr(comma + 2)};
    }
    if (role != "helm" && role != "master" && role != "oow") return {};
    constexpr std::string_view GOES = "Steady as she goes, Sir. ";
    std::vector<std::string> all;
    std::string_view suffix = role == "helm" ? ", Sir." : ".", begin = "Steer ";
    if (role == "helm" && text.starts_with("Steady on ")) begin = "Steady on ";
    if (role == "helm" && text.starts_with(GOES)) {
        all.push_back("@steady");
        text.erase(0, GOES.size());
        begin = "Course ", suffix = ".";
    }
    if (!text.starts_with(begin) || !text.ends_with(suffix) || text.size() < begin.size() + suffix.size())
        return {};
    const auto digits = course_words(
        std::string_view(text).substr(begin.size(), text.size() - begin.size() - suffix.size()));
    if (digits.empty()) return {};
    all.push_back("@" + std::string(begin) + digits[0] + " " + digits[1]);
    all.push_back("@" + digits[2] + std::string(suffix));
    return all;
}

bool CrewBank::has(std::string_view role, std::string_view words) const
{
    if (const auto whole = index.find(key(role, words)); whole != index.end()) return !whole->second.piece;
    const auto parts = pieces(role, words);
    return !parts.empty()
        && std::ranges::all_of(parts, [&](const std::string& p) { return index.contains(key(role, p)); });
}

std::string CrewBank::read(const Entry& e) const
{
    std::ifstream in(path, std::ios::binary);
    std::string bytes(e.length, 0);
    in.seekg(std::streamoff(base + e.offset));
    return in.read(bytes.data(), std::streamsize(e.length)) ? bytes : "";
}

std::vector<int16_t> CrewBank::piece(const Entry& e) const
{
    const std::string bytes = read(e);
    if (header.empty() || bytes.empty()) return samples(bytes);
    const std::string_view png = std::string_view(bytes).substr(8);
    if (number(bytes, 0) != PNG_PIECE || !small_png(png)) return {};
    const auto image = read_png(png);
    const size_t length = number(bytes, 4);
    if (!image || image->channels != 2 || image->bytes.size() < length) return {};
    return samples({reinterpret_cast<const char*>(image->bytes.data()), length});
}

std::optional<CrewBank::Clip> CrewBank::line(std::string_view role, std::string_view words, bool second) const
{
    const std::string id = key(role, words);
    auto found = second ? index.find(id + "_b") : index.end();
    if (found == index.end()) found = index.find(id);
    if (found != index.end()) {
        if (found->second.piece) return {};
        std::string ogg = read(found->second);
        if (!header.empty() && ogg.size() > 16) {
            std::string whole = header;
            constexpr size_t PLACES[] = {14, 22, 72, 80};  // all in which the first two pages differ
            for (size_t i = 0; i < 4; ++i) std::memcpy(&whole[PLACES[i]], &ogg[4 * i], 4);
            ogg = whole + ogg.substr(16);
        }
        if (!ogg.starts_with("OggS")) return {};
        return Clip{.ogg = std::move(ogg)};
    }
    Clip clip;
    const auto parts = pieces(role, words);
    for (size_t i = 0; i < parts.size(); ++i) {
        const auto part = index.find(key(role, parts[i]));
        if (part == index.end() || !part->second.piece) return {};
        const auto sound = piece(part->second);
        if (sound.empty()) return {};
        if (i) clip.samples.resize(clip.samples.size() + (parts.size() == 3 && i == 1 ? 2800 : 552));
        clip.samples.insert(clip.samples.end(), sound.begin(), sound.end());
    }
    if (clip.samples.empty()) return {};
    return clip;
}
