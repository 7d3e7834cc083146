#include "engine/sound/stream.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <vorbis/vorbisfile.h>

constexpr size_t MOST_SECONDS = 600;

StreamPtr pcm_stream(std::string_view bytes, int rate, int channels, bool looped, bool wanders)
{
    auto stream = std::make_shared<Stream>();
    stream->rate = rate, stream->channels = channels, stream->looped = looped, stream->wanders = wanders;
    stream->samples.resize(bytes.size() / (2 * channels) * channels);
    for (size_t i = 0; i < stream->samples.size(); ++i)
        stream->samples[i] = int16_t(uint8_t(bytes[2 * i]) | uint8_t(bytes[2 * i + 1]) << 8);
    return stream;
}

static uint32_t number(std::string_view bytes, size_t at, int size)
{
    uint32_t n = 0;
    for (int i = 0; i < size; ++i) n |= uint32_t(uint8_t(bytes[at + i])) << (8 * i);
    return n;
}

// Whole numbers of 8 to 32 bits, and floats
static int16_t wav_sample(std::string_view bytes, size_t at, int size, bool real)
{
    if (size == 1) return int16_t((uint8_t(bytes[at]) - 128) * 256);
    if (!real) return int16_t(number(bytes, at + size - 2, 2));
    uint32_t bits = number(bytes, at, 4);
    float value;
    std::memcpy(&value, &bits, 4);
    return int16_t(std::lround(32767 * (std::isfinite(value) ? std::clamp(value, -1.0f, 1.0f) : 0)));
}

StreamPtr wav_stream(std::string_view bytes, bool looped)
{
    if (bytes.size() < 12 || bytes.substr(0, 4) != "RIFF" || bytes.substr(8, 4) != "WAVE") return {};
    auto stream = std::make_shared<Stream>();
    int size = 0;  // bytes a sample
    bool real = false;
    for (size_t at = 12; at + 8 <= bytes.size();) {
        auto kind = bytes.substr(at, 4);
        size_t length = number(bytes, at + 4, 4);
        at += 8;
        if (length > bytes.size() - at) return {};
        if (kind == "fmt ") {
            if (length < 16) return {};
            uint32_t format = number(bytes, at, 2), bits = number(bytes, at + 14, 2),
                     rate = number(bytes, at + 4, 4);
            if (format == 0xfffe && length >= 26) format = number(bytes, at + 24, 2);  // extensible
            stream->channels = int(number(bytes, at + 2, 2));
            size = int(bits / 8), real = format == 3;
            bool known = real ? bits == 32 : format == 1 && bits % 8 == 0 && bits >= 8 && bits <= 32;
            if (!known || rate < 4000 || rate > 192000 || stream->channels < 1 || stream->channels > 2)
                return {};
            stream->rate = int(rate);
        } else if (kind == "data") {
            if (!size) return {};
            size_t frame = size_t(size) * stream->channels, frames = length / frame;
            if (frames > MOST_SECONDS * stream->rate) return {};
            stream->samples.resize(frames * stream->channels);
            for (size_t i = 0; i < stream->samples.size(); ++i)
                stream->samples[i] = wav_sample(bytes, at + i * size, size, real);
            stream->looped = looped;
            return stream;
        }
        at += length + length % 2;
    }
    return {};
}

StreamPtr ogg_stream(std::string_view bytes, bool looped)
{
    struct Reader {
        std::string_view bytes;
        size_t at = 0;
    } reader{bytes};
    const ov_callbacks calls = {
        [](void* to, size_t size, size_t count, void* from) {
            auto& r = *(Reader*)from;
            size_t n = std::min(size * count, r.bytes.size() - r.at);
            if (n) std::memcpy(to, r.bytes.data() + r.at, n);
            r.at += n;
            return size ? n / size : 0;
        },
        [](void* from, ogg_int64_t offset, int whence) {
            auto& r = *(Reader*)from;
            auto to = offset
                + ogg_int64_t(whence == SEEK_SET ? 0
                        : whence == SEEK_CUR     ? r.at
                                                 : r.bytes.size());
            if (to < 0 || size_t(to) > r.bytes.size()) return -1;
            r.at = size_t(to);
            return 0;
        },
        nullptr,
        [](void* from) { return long(((Reader*)from)->at); },
    };
    OggVorbis_File file;
    if (ov_open_callbacks(&reader, &file, nullptr, 0, calls)) return {};
    const vorbis_info* info = ov_info(&file, 0);
    auto stream = std::make_shared<Stream>();
    stream->rate = int(info->rate), stream->channels = info->channels, stream->looped = looped;
    bool good = info->channels <= 2 && info->rate >= 4000 && info->rate <= 192000;
    size_t most = MOST_SECONDS * size_t(info->rate) * size_t(info->channels);
    while (good) {
        float** planes;
        int part = 0;
        long n = ov_read_float(&file, &planes, 1024, &part);
        if (n == 0) break;
        good = n > 0 && ov_info(&file, -1)->channels == stream->channels && stream->samples.size() < most;
        for (long i = 0; good && i < n; ++i)
            for (int c = 0; c < stream->channels; ++c)
                stream->samples.push_back(
                    int16_t(std::lround(32767 * std::clamp(planes[c][i], -1.0f, 1.0f))));
    }
    ov_clear(&file);
    if (!good || stream->samples.empty()) return {};
    return stream;
}
