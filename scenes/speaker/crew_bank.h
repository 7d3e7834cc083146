#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Lines of the crew, spoken beforehand: one file of whole sentences, and of pieces from which those with a
// course are put together. Where nothing can turn text to sound, this is the crew's voice.
class CrewBank {
public:
    static constexpr int RATE = 24000;  // Hz, of pieces

    // One or the other
    struct Clip {
        std::string ogg;               // a whole Ogg file
        std::vector<int16_t> samples;  // mono, at RATE
    };

    explicit CrewBank(std::filesystem::path file);  // examines it: a damaged one is no bank at all
    bool ready() const { return base > 0; }

    bool has(std::string_view role, std::string_view words) const;
    // Of a line with two takes the one or the other. Nothing: it isn't here, or damaged. On any thread.
    std::optional<Clip> line(std::string_view role, std::string_view words, bool second_take = false) const;

    static std::string key(std::string_view role, std::string_view words);
    // The pieces of a line, as they are keyed; none when it is no line of that kind.
    static std::vector<std::string> pieces(std::string_view role, std::string_view words);

private:
    struct Entry {
        size_t offset, length;
        bool piece;
    };
    std::filesystem::path path;
    std::map<std::string, Entry, std::less<>> index;
    std::string header;  // that all Ogg clips share; empty: each has its own
    size_t base = 0;     // of the clips in the file

    bool examine();
    std::string read(const Entry&) const;
    std::vector<int16_t> piece(const Entry&) const;
};
