/*
 * Feeds hand-built bytes to the clip decoder and to the WAV and Ogg readers, and checks both what
 * comes out and what is refused. The first test makes its packed clips with packed(), which does
 * the reverse of decode(). The second writes a WAV file with wav(), then cuts it short or
 * overwrites one header field, so that a refusal has a single cause.
 */
#include "base/file.h"
#include "base/unpack.h"
#include "engine/sound/clips.h"
#include "engine/sound/stream.h"
#include "engine/sound/wav.h"
#include <gtest/gtest.h>

static std::string little(uint32_t n, int size)
{
    std::string s;
    for (int i = 0; i < size; ++i) s += char(n >> (8 * i));
    return s;
}

// The words come channel by channel, and the low bytes of a channel go before its high bytes: {1,
// 2, 300, -4} on two channels gives 1 2, 0 0, 44 252, 1 255. The header takes size, channels and
// order as given, even where they contradict the words.
static std::string packed(uint32_t size, int channels, int order, std::initializer_list<int> words)
{
    std::string low, high, planes;
    for (int w : words) low += char(w), high += char(w >> 8);
    size_t frames = words.size() / size_t(channels);
    for (int c = 0; c < channels; ++c)
        planes += low.substr(c * frames, frames) + high.substr(c * frames, frames);
    return "LP29" + little(size, 4) + char(channels) + char(order) + pack(planes);
}

TEST(Clips, UndoTheirPacking)
{
    auto samples = [](std::initializer_list<int> list) {
        std::string s;
        for (int n : list) s += little(uint32_t(n), 2);
        return s;
    };
    EXPECT_EQ(decode(""), "");
    // Eight bytes, fewer than the ten of the header that packed() writes, so they come back as
    // they are.
    EXPECT_EQ(decode("LP29 too"), "LP29 too");
    EXPECT_EQ(decode("raw samples as they stand"), "raw samples as they stand");
    EXPECT_EQ(decode(packed(8, 2, 0, {1, 2, 300, -4})), samples({1, 300, 2, -4}));
    EXPECT_EQ(decode(packed(4, 1, 1, {65535, 2})), samples({-1, 1}));
    // The order is how often a running sum is taken: 1 0 0 0 becomes 1 1 1 1, then 1 2 3 4, then 1
    // 3 6 10.
    EXPECT_EQ(decode(packed(8, 1, 3, {1, 0, 0, 0})), samples({1, 3, 6, 10}));

    for (auto& bad : {packed(6, 2, 0, {1, 2, 3}), packed(4, 3, 0, {1, 2}), packed(4, 1, 4, {1, 2}),
             packed(4000001, 1, 0, {1, 2}), packed(6, 1, 0, {1, 2}), packed(2, 1, 0, {1, 2}),
             packed(0, 1, 0, {}), packed(8, 1, 0, {1, 2, 3, 4}).substr(0, 15)})
        EXPECT_EQ(decode(bad), "");
}

TEST(SoundFiles, AreReadOrRefused)
{
    std::vector<float> wave(2000);
    for (size_t i = 0; i < wave.size(); ++i) wave[i] = float(i) / 4000;
    std::string good = wav(wave, 24000), ogg = *read_file("tests/engine/tone.ogg");
    auto stream = wav_stream(good);
    ASSERT_TRUE(stream && stream->channels == 2 && stream->rate == 24000 && stream->frames() == 1000);
    // 1000 / 4000 is a quarter of full scale, and 32767 / 4 is about 8192.
    EXPECT_NEAR(stream->samples[1000], 8192, 1);

    std::string bytes = good;  // the same as one channel of 8 bits
    bytes.replace(22, 2, little(1, 2)), bytes.replace(34, 2, little(8, 2));
    ASSERT_TRUE(wav_stream(bytes));
    EXPECT_EQ(wav_stream(bytes)->frames(), 4000);

    auto music = ogg_stream(ogg, true);
    ASSERT_TRUE(music && music->channels == 2 && music->looped);
    EXPECT_EQ(music->seconds(), 0.5);

    auto with = [&](size_t at, uint32_t n, int size) {
        return std::string(good).replace(at, size_t(size), little(n, size));
    };
    for (auto& bad : {std::string(), good.substr(0, 30), good.substr(0, 100), with(40, 1 << 30, 4),
             with(22, 9, 2), with(24, 0, 4), with(34, 12, 2), with(20, 85, 2), with(36, 0, 4), ogg})
        EXPECT_FALSE(wav_stream(bad));
    for (auto& bad : {std::string(), ogg.substr(0, 60), ogg.substr(0, 3000), good})
        EXPECT_FALSE(ogg_stream(bad));
}
