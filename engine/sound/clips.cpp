#include "engine/sound/clips.h"
#include "base/file.h"
#include "base/unpack.h"
#include <cstdint>

constexpr uint32_t MAGIC = 959598668;  // "LP29"
constexpr size_t HEADER = 10, MOST = 4000000;

static uint32_t number(std::string_view bytes, size_t at)
{
    uint32_t n = 0;
    for (int i = 3; i >= 0; --i) n = n << 8 | uint8_t(bytes[at + i]);
    return n;
}

// Each channel lies apart, first the lower bytes of its words, then the higher ones. The words are
// differences between samples, taken up to three times.
std::string decode(std::string_view file)
{
    if (file.size() < HEADER || number(file, 0) != MAGIC) return std::string(file);
    size_t size = number(file, 4), channels = uint8_t(file[8]), order = uint8_t(file[9]);
    if (size < 2 || size > MOST || channels < 1 || channels > 2 || order > 3 || size % (2 * channels))
        return {};
    auto planes = unpack(file.substr(HEADER), size);
    if (!planes || planes->size() != size) return {};

    std::string samples(size, 0);
    size_t frames = size / (2 * channels);
    for (size_t c = 0; c < channels; ++c) {
        const char *low = planes->data() + 2 * c * frames, *high = low + frames;
        uint16_t sums[4]{};  // the word, then its sums
        for (size_t i = 0; i < frames; ++i) {
            sums[0] = uint16_t(uint8_t(low[i]) | uint8_t(high[i]) << 8);
            for (size_t k = 1; k <= order; ++k) sums[k] = uint16_t(sums[k] + sums[k - 1]);
            samples[2 * (i * channels + c)] = char(sums[order]);
            samples[2 * (i * channels + c) + 1] = char(sums[order] >> 8);
        }
    }
    return samples;
}

std::string read_clip(const std::filesystem::path& data, std::string_view name)
{
    return decode(read_file(data / "audio" / (std::string(name) + ".pcm")).value_or(""));
}
