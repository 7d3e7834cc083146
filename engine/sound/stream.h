#pragma once
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

// A sound as plain data: 16 bits, mono or stereo, at any rate. Made on any thread, played by any number of
// voices.
struct Stream {
    std::vector<int16_t> samples;  // left and right in turn
    int rate = 22050;              // Hz
    int channels = 1;
    bool looped = false;
    bool wanders = false;  // a loop of noise that goes on elsewhere, again and again: nobody hears it repeat
    int loop_from = 0, loop_to = 0;  // frames, the second excluded; 0: the end

    int frames() const { return int(samples.size()) / channels; }
    double seconds() const { return double(frames()) / rate; }
};

using StreamPtr = std::shared_ptr<const Stream>;

// Raw samples, the lower byte first.
StreamPtr pcm_stream(
    std::string_view bytes, int rate, int channels = 1, bool looped = false, bool wanders = false);

// Whole files of at most ten minutes; nothing when they are damaged or of another kind.
StreamPtr wav_stream(std::string_view bytes, bool looped = false);
StreamPtr ogg_stream(std::string_view bytes, bool looped = false);
