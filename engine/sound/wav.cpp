#include "engine/sound/wav.h"
#include <algorithm>
#include <cmath>
#include <cstdint>

std::string wav(std::span<const float> stereo, int rate)
{
    std::string file;
    auto number = [&](uint32_t n, int size) {
        for (int i = 0; i < size; ++i) file += char(n >> (8 * i));
    };
    auto bytes = uint32_t(stereo.size() * 2);
    file += "RIFF", number(36 + bytes, 4), file += "WAVEfmt ", number(16, 4);
    number(1, 2), number(2, 2), number(uint32_t(rate), 4), number(uint32_t(rate) * 4, 4), number(4, 2),
        number(16, 2);
    file += "data", number(bytes, 4);
    for (float s : stereo) number(uint32_t(std::lround(32767 * std::clamp(s, -1.0f, 1.0f))), 2);
    return file;
}
