/*
 * Plays made-up tones and noise through the mixer and judges the result by numbers: loudness,
 * smoothness, silence and likeness. To measure, a Voice plays a stream from tone(), record()
 * alternates mixer.frame() with mixer.mix() and returns left and right in turn, and level() or
 * sharpest() sums that up. Changes take effect gradually, so levels are read some tenths of a
 * second after them. Other tests watch when streams are freed, whether running takes memory, a
 * second thread that mixes, and sounds that end without a device.
 */
#include "base/file.h"
#include "base/random.h"
#include "base/sim_math.h"
#include "engine/sound/mixer.h"
#include "engine/sound/output.h"
#include "engine/sound/resampler.h"
#include "engine/sound/wav.h"
#include "tests/engine/allocations.h"
#include "tests/temp_folder.h"
#include <functional>
#include <gtest/gtest.h>
#include <thread>

// A sine whose peak is level times full scale. A looped one should hold whole waves, or its seam
// is itself a jump: 150 Hz for 0.5 s is 75 waves.
static StreamPtr tone(double hz, double seconds, int rate = 22050, bool looped = true, double level = 0.5)
{
    auto s = std::make_shared<Stream>();
    s->rate = rate, s->looped = looped;
    for (int i = 0; i < int(seconds * rate); ++i)
        s->samples.push_back(int16_t(std::lround(32767 * level * std::sin(2 * SimMath::PI * hz * i / rate))));
    return s;
}

// Mixes as the program does, 60 frames a second, and does what is due at its time.
static std::vector<float> record(
    Mixer& mixer, double seconds, std::vector<std::pair<double, std::function<void()>>> events = {})
{
    std::vector<float> stereo;
    size_t next = 0;
    for (int frame = 0; frame < int(seconds * 60); ++frame) {
        while (next < events.size() && events[next].first <= frame / 60.0) events[next++].second();
        mixer.frame();
        // 800 frames of two samples, 60 times a second, make the mixer's 48000 frames. The address
        // is taken after the resize, which may move the buffer.
        stereo.resize(stereo.size() + 1600);
        mixer.mix(&stereo[stereo.size() - 1600], 800);
    }
    return stereo;
}

static double level(const std::vector<float>& stereo, int side, double from, double to)
{
    double sum = 0;
    size_t first = size_t(from * Mixer::RATE), end = std::min(size_t(to * Mixer::RATE), stereo.size() / 2);
    for (size_t i = first; i < end; ++i) sum += SimMath::square(stereo[2 * i + size_t(side)]);
    return std::sqrt(sum / double(end - first)) * std::sqrt(2);
}

// The sharpest bend of the wave. A jump of 0.03, hardly heard as a click, bends it by 0.03.
static double sharpest(const std::vector<float>& stereo)
{
    // Neighbours on one side are 2 apart, as left and right alternate. A smooth tone bends little:
    // 440 Hz at a peak of 0.5 gives 0.5 * (2 * pi * 440 / 48000)^2, about 0.0017.
    float most = 0;
    for (size_t i = 4; i < stereo.size(); ++i)
        most = std::max(most, std::abs(stereo[i] - 2 * stereo[i - 2] + stereo[i - 4]));
    return most;
}

TEST(Mixer, PlaysTwentySecondsWithoutAClick)
{
    Mixer mixer;
    Voice engine = mixer.voice(Bus::structure), wind = mixer.voice(Bus::wing_wind);
    engine->play(tone(220, 1), 0.3003);
    wind->play(tone(150, 0.5, 48000), 0.2);
    // The events must stand in order of time, as record() looks only at the next one.
    auto stereo = record(mixer, 20,
        {
            {2, [&] { engine->gain_db = -12; }},
            {4, [&] { mixer[Bus::structure].mute = true; }},
            {6, [&] { mixer[Bus::structure].mute = false, engine->pitch = 0.5; }},
            {8, [&] { mixer[Bus::wing_wind].pan = 1, engine->gain_db = -80; }},
            {10, [&] { engine->gain_db = 0, engine->pitch = 2, wind->paused = true; }},
            {12, [&] { wind->paused = false, engine->play(0.1234); }},
            {14, [&] { engine->stop(), mixer[Bus::wing_wind].pan = -1; }},
            {16, [&] { mixer[Bus::outside].low_pass = Bus::LowPass{60}; }},
            {17, [&] { mixer[Bus::outside].low_pass = {}; }},
            {18, [&] { wind.reset(); }},
        });
    EXPECT_LT(sharpest(stereo), 0.006);
    EXPECT_NEAR(level(stereo, 0, 4.5, 6), 0.5, 0.01);
    EXPECT_NEAR(level(stereo, 0, 8.5, 10), 0, 0.001);  // the wind from the right
    // A full pan puts the whole power on one side: 0.5 times the root of 2.
    EXPECT_NEAR(level(stereo, 1, 8.5, 10), 0.707, 0.01);
    EXPECT_NEAR(level(stereo, 0, 10.5, 12), 0.5, 0.01);  // the engine alone
    // The engine stopped at 14 and the wind of 150 Hz is panned hard left, so without the filter
    // at 60 Hz this would be 0.707.
    EXPECT_LT(level(stereo, 0, 16.5, 17), 0.15);
    // Exactly zero: half a second after its voice is let go, nothing of the wind may be left.
    EXPECT_EQ(level(stereo, 0, 18.5, 20), 0);

    TempFolder folder;
    auto path = folder / "mixed.wav";
    ASSERT_TRUE(write_file(path, wav(stereo, Mixer::RATE)));
    auto back = wav_stream(*read_file(path));
    ASSERT_TRUE(back);
    EXPECT_EQ(back->seconds(), 20);
    // Frame 48000 on the right, one second in. The tolerance covers the rounding to 16 bits, about
    // 3e-5.
    EXPECT_NEAR(back->samples[96001] / 32767.0, stereo[96001], 1e-4);
}

// Two seconds of noise, heard for twenty: as loud throughout, and never the same again a round later.
TEST(Mixer, ALoopThatWandersIsNotHeardToRepeat)
{
    constexpr double ROUND = 2;
    auto noise = std::make_shared<Stream>();
    noise->looped = noise->wanders = true;
    Random random(1);
    for (int i = 0; i < int(ROUND * noise->rate); ++i)
        noise->samples.push_back(int16_t(random.range(-9000, 9000)));
    Mixer mixer;
    Voice wash = mixer.voice(Bus::outside);
    wash->play(noise);
    const auto heard = record(mixer, 20);
    // Compares one second on the left with the second that comes later by the given time, as a
    // share of its power: 1 for an exact repeat, near 0 for unrelated noise.
    const auto alike = [&](double from, double later) {
        double sum = 0, power = 0;
        for (auto i = size_t(from * Mixer::RATE) * 2; i < size_t((from + 1) * Mixer::RATE) * 2; i += 2)
            sum += heard[i] * heard[i + size_t(later * Mixer::RATE) * 2], power += heard[i] * heard[i];
        return std::abs(sum / power);
    };
    // Stops at 16, where alike() reads up to 16 + 1 + 2 = 19 of the 20 seconds.
    for (int from = 1; from < 17; ++from) {
        EXPECT_LT(alike(from, ROUND), 0.5) << from << " s";
        EXPECT_NEAR(level(heard, 0, from, from + 1) / level(heard, 0, 1, 19), 1, 0.05) << from << " s";
    }
}

TEST(Mixer, NeverGetsLouderThanItsLimit)
{
    Mixer mixer;
    std::vector<Voice> voices;
    for (int i = 0; i < 10; ++i) {
        voices.push_back(mixer.voice(Bus::ui));
        voices.back()->play(tone(100 + 30 * i, 1, 22050, true, 1));
    }
    auto stereo = record(mixer, 2);
    float peak = 0;
    for (float s : stereo) peak = std::max(peak, std::abs(s));
    EXPECT_LE(peak, 0.8913f);
    // The limit must not be kept by making everything too quiet.
    EXPECT_GT(peak, 0.85f);
    EXPECT_LT(sharpest(stereo), 0.03);  // turned down, not cut off
}

TEST(Mixer, KeepsTheToneAtEveryPitch)
{
    struct Case {
        double hz, pitch, expected;  // expected: level
        int rate;
    };
    // Half the mixer's rate, 24 kHz, is the highest tone it can carry, and what lies above must
    // vanish: 15000 * 4.7 = 70500 Hz would fold back to 22500.
    const Case cases[] = {
        {440, 0.25, 0.5, 22050},
        {440, 4.7, 0.5, 22050},
        {9000, 1, 0.5, 22050},
        {9000, 4.7, 0, 22050},  // 42 kHz: would fold back as a whistle of 5.7 kHz
        {15000, 4.7, 0, 44100},
    };
    for (const Case& c : cases) {
        Mixer mixer;
        Voice v = mixer.voice(Bus::master);
        v->play(tone(c.hz, 1, c.rate));
        v->pitch = c.pitch;
        EXPECT_NEAR(level(record(mixer, 1), 0, 0.2, 1), c.expected, c.expected ? 0.03 : 0.002)
            << c.hz << " " << c.pitch;
    }
}

TEST(Mixer, HearsWhereASoundIs)
{
    Mixer mixer;
    mixer.listener.position = {1000, 20, -500};
    Voice v = mixer.voice(Bus::sim);
    v->play(tone(200, 1));
    struct Case {
        glm::dvec3 way;
        double full_within, silent_from, left, right;
    };
    // With both distances at 0 a sound 900 away is as loud as one near by. 44 is twice full_within
    // and halves the level; 2600 is past silent_from. At the listener's own place there is no
    // direction, so both sides are alike.
    const Case cases[] = {
        {{0, 0, -900}, 0, 0, 0.5, 0.5},
        {{900, 0, 0}, 0, 0, 0, 0.707},
        {{-900, 0, 0}, 0, 0, 0.707, 0},
        {{0, 0, -44}, 22, 2500, 0.25, 0.25},
        {{0, 0, -2600}, 22, 2500, 0, 0},
        {{0, 0, 0}, 22, 2500, 0.5, 0.5},
    };
    for (const Case& c : cases) {
        v->at = mixer.listener.position + c.way, v->full_within = c.full_within,
        v->silent_from = c.silent_from;
        auto stereo = record(mixer, 0.5);
        EXPECT_NEAR(level(stereo, 0, 0.3, 0.5), c.left, 0.01) << c.way.x << " " << c.way.z;
        EXPECT_NEAR(level(stereo, 1, 0.3, 0.5), c.right, 0.01) << c.way.x << " " << c.way.z;
    }
}

TEST(Mixer, KnowsWhatSoundsAndFreesWhatDoesnt)
{
    Mixer mixer;
    Voice v = mixer.voice(Bus::ui);
    auto clip = tone(400, 0.2, 22050, false);
    std::weak_ptr<const Stream> alive = clip;
    // Moved in, so that the test keeps no share of the stream and alive shows when the last other
    // owner lets it go.
    v->play(std::move(clip));
    EXPECT_TRUE(v->playing());
    v->paused = true;
    // Five times the length of the clip: a paused voice must not advance.
    record(mixer, 1);
    EXPECT_TRUE(v->playing());
    v->paused = false;
    record(mixer, 0.1);
    EXPECT_TRUE(v->playing());
    record(mixer, 0.3);
    EXPECT_FALSE(v->playing());
    v->play();
    EXPECT_TRUE(v->playing());
    record(mixer, 0.05);
    v.reset();
    record(mixer, 0.1);
    EXPECT_TRUE(alive.expired());
}

TEST(Mixer, TakesNoMemoryWhileItRuns)
{
    Mixer mixer;
    std::vector<Voice> voices;
    for (int i = 0; i < 45; ++i) {
        voices.push_back(mixer.voice(Bus::Name(i % Bus::COUNT)));
        voices.back()->play(tone(50 + i, 1));
    }
    // A plain array, since record() grows a vector and would be counted. Voices, tones and a first
    // frame() come before the count, as setting up may allocate.
    float stereo[1600];
    mixer.frame();
    long before = allocations();
    for (int i = 0; i < 30; ++i) {
        voices[i]->gain_db = -i, voices[i]->play(i * 0.01);
        mixer.frame();
        mixer.mix(stereo, 800);
    }
    EXPECT_EQ(allocations(), before);
}

// Streams come and go while the device's thread reads them.
TEST(Mixer, HandsStreamsToAnotherThread)
{
    Mixer mixer;
    // The order of declaration matters, as destruction runs backwards: the voices go first,
    // perhaps while the thread still mixes, then the thread is joined, and only then do done and
    // the mixer go.
    std::atomic<bool> done = false;
    std::jthread device([&] {
        float stereo[512];
        while (!done) mixer.mix(stereo, 256);
    });
    std::vector<Voice> voices;
    for (int i = 0; i < 3000; ++i) {
        // With 12 voices held, each round drops one that may be sounding. Nothing is compared at
        // the end: the test passes by getting there.
        if (voices.size() == 12) voices.erase(voices.begin() + i % 12);
        voices.push_back(mixer.voice(Bus::ui));
        voices.back()->play(tone(300, 0.01, 22050, i % 2));
        mixer.frame();
    }
    done = true;
}

// Without a device sounds end all the same, or whoever waits for one waits for ever.
TEST(SoundOutput, RunsOnWithoutADevice)
{
    Mixer mixer;
    SoundOutput output(mixer, true);
    Voice v = mixer.voice(Bus::ui);
    v->play(tone(400, 0.2, 22050, false));
    // 5 / 30 = 0.17 s is short of the clip's 0.2 s; ten frames, 0.33 s, are past it.
    for (int i = 0; i < 5; ++i) output.frame(1 / 30.0);
    EXPECT_TRUE(v->playing());
    for (int i = 0; i < 5; ++i) output.frame(1 / 30.0);
    EXPECT_FALSE(v->playing());
}

// A hair before a frame its phase is rounded up to that frame.
TEST(Resampler, ReadsNothingPastItsKernels)
{
    // A constant input must give the same constant, 16384 / 32768 = 0.5, so a wrong weight shows
    // at whatever step.
    const Stream steady{.samples = std::vector<int16_t>(4000, 1 << 14), .rate = Mixer::RATE};
    const auto resampler = std::make_unique<Resampler>();
    for (double step = 1; step < Resampler::MOST; step *= 1.09) {
        float left[8]{}, right[8]{};
        resampler->add(steady, 1000 - 1e-12, false, step, step, 8, left, right, {1, 1}, {1, 1});
        for (float x : left) EXPECT_NEAR(x, 0.5, 0.01) << step;
    }
}
