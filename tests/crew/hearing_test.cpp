// flite says orders and talk in four voices, and the real recogniser hears them: from the sound to what the
// officer would see.
#include "base/file.h"
#include "scenes/crew/hearing.h"
#include "scenes/crew/spoken.h"
#include "sim/speech/sound_pattern.h"
#include "tests/crew/officer.h"
#include "tests/temp_folder.h"
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <mutex>
#include <thread>

extern "C" {
#include <flite/flite.h>
cst_voice* register_cmu_us_rms(const char*);
cst_voice* register_cmu_us_awb(const char*);
cst_voice* register_cmu_us_kal16(const char*);
cst_voice* register_cmu_us_slt(const char*);
}

namespace {

using Throat = cst_voice* (*)(const char*);
constexpr Throat VOICES[]
    = {register_cmu_us_rms, register_cmu_us_awb, register_cmu_us_kal16, register_cmu_us_slt};

// 0.3 s of the room, the sentence, and the room again. `room`: how loud it is, the voice being 16,000
std::vector<int16_t> say(const std::string& text, Throat voice, int room = 16)
{
    static std::mutex one_at_a_time;
    const std::lock_guard lock(one_at_a_time);
    static const int begun = flite_init();
    std::srand(1);  // the breath in its voices
    cst_wave* made = flite_text_to_wave(say_as(text).c_str(), voice(nullptr));
    int loudest = 1 + begun * 0;
    for (int i = 0; i < made->num_samples; ++i) loudest = std::max(loudest, std::abs(int(made->samples[i])));
    std::vector<int16_t> sound(size_t(made->num_samples) + Ear::RATE * 13 / 10);
    uint32_t noise = 1;
    for (int16_t& v : sound)
        v = int16_t(int((noise = noise * 1664525 + 1013904223) >> 16) % (2 * room) - room);
    for (int i = 0; i < made->num_samples; ++i)
        sound[size_t(i) + Ear::RATE * 3 / 10] += int16_t(made->samples[i] * 16000 / loudest);
    delete_wave(made);
    return sound;
}

}

TEST(Hearing, OrdersAndTalkInFourVoices)
{
    struct Count {
        int right = 0, offered = 0, wrong = 0, taken = 0;
        std::string faults;
    };
    std::array<Count, std::size(VOICES)> counts;
    const std::vector<std::string> all = spoken_orders();
    {
        std::vector<std::jthread> officers;
        for (size_t v = 0; v < counts.size(); ++v)
            officers.emplace_back([&, v] {
                Officer officer;
                Count& c = counts[v];
                auto note = [&](const std::string& said, const SpeechReading& r) {
                    const auto order = r.ok ? r.order : r.check_option;
                    c.faults += fmt::format("{} “{}” → “{}” {:.2f} {} {} {}\n", v, said, r.text, r.conf,
                        r.ok                 ? "given"
                            : r.check_option ? "offered"
                                             : "refused",
                        order ? order_text(*order) : "", r.apply_note);
                };
                for (size_t i = v % 2; i < all.size(); i += 2) {  // two voices for each
                    const std::string& said = all[i];
                    const SpeechReading r = officer.says(say(said, VOICES[v]));
                    const auto meant = VoiceGrammar::order_of(said);
                    c.right += r.ok && r.order == meant;
                    c.offered += !r.ok && r.check_option == meant;
                    c.wrong += (r.ok && r.order != meant) || (r.check_option && r.check_option != meant);
                    if (!r.ok || r.order != meant) note(said, r);
                }
                for (const char* said : TALK) {
                    const SpeechReading r = officer.says(say(said, VOICES[v]));
                    c.taken += r.ok;
                    if (r.ok || r.check_option) note(said, r);
                }
            });
    }
    Count sum;
    for (const Count& c : counts)
        sum.right += c.right, sum.offered += c.offered, sum.wrong += c.wrong, sum.taken += c.taken,
            sum.faults += c.faults;
    const int said = int(all.size() * counts.size() / 2), talk = int(std::size(TALK) * counts.size());
    EXPECT_GE(sum.right, said * 0.95) << sum.faults;
    EXPECT_LE(sum.wrong, said * 0.01) << sum.faults;
    EXPECT_LE(sum.taken, talk * 0.03) << sum.faults;
}

// There two decodings may well mishear the same.
TEST(Hearing, InALoudRoomOrdersAreOnlyOffered)
{
    Officer officer;
    for (const char* said : {"port twenty", "half ahead", "starboard ten"}) {
        const SpeechReading r = officer.says(say(said, VOICES[0], 1000));
        EXPECT_FALSE(r.ok) << said;
        EXPECT_TRUE(r.check_option) << said;
    }
}

// To the net alone it is half astern.
TEST(Hearing, HalfPastTenIsNoOrder)
{
    Officer officer;
    for (Throat voice : VOICES)
        for (const char* said : {"half past ten", "half past two"}) {
            const SpeechReading r = officer.says(say(said, voice));
            EXPECT_FALSE(r.ok || r.check_option) << said << ": " << r.text;
        }
}

// As in an emergency; two different ones are none.
TEST(Hearing, AnOrderSaidTwiceIsOne)
{
    Officer officer;
    for (const char* said : {"hard a port", "starboard ten", "stop engines"}) {
        const SpeechReading r = officer.says(say(fmt::format("{0}, {0}", said), VOICES[0]));
        EXPECT_TRUE(r.ok) << said << ": " << r.text;
        EXPECT_EQ(r.order, VoiceGrammar::order_of(said));
    }
    for (const char* two : {"hard a port, hard a starboard", "port ten, port twenty"})
        EXPECT_FALSE(officer.says(say(two, VOICES[0])).ok) << two;
}

// What is said, and then nothing more for whoever has given up: through the system's microphone, which a file
// stands in for, and the thread that listens.
TEST(Hearing, AtTheMicrophone)
{
    struct Told : Recogniser::Events {
        std::string all;
        bool done = false;
        void ready() override { all += "ready "; }
        void partial(std::string_view words) override { all += fmt::format("({}) ", words); }
        void ended() override { all += "ended "; }
        void result(const Heard& h) override { all += h.text, done = true; }
        void error(int code) override { all += fmt::format("error {}", code), done = true; }
    };
    TempFolder folder;
    const std::vector<int16_t> sound = say("port twenty", VOICES[0]);
    ASSERT_TRUE(write_file(folder.path / "port.raw", {(const char*)sound.data(), sound.size() * 2}));
    setenv("SDL_DISKAUDIOFILEIN", (folder.path / "port.raw").c_str(), 1);

    Hearing hearing(system_folders().data / "speech");
    for (auto [driver, told] :
        {std::pair{"none", "error 3"}, {"disk", "ready (port) (port twenty) ended port twenty"}}) {
        setenv("SDL_AUDIODRIVER", driver, 1);
        Told given_up, heard;
        hearing.start(given_up, "en-US");
        hearing.cancel();
        hearing.start(heard, "en-US");
        while (!heard.done) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            hearing.tick(0.01);
        }
        EXPECT_EQ(heard.all, told);
        EXPECT_EQ(given_up.all, "");
    }
    unsetenv("SDL_AUDIODRIVER"), unsetenv("SDL_DISKAUDIOFILEIN");
}

// The same words sound alike at another pace and level, and two orders don't: by this the voice set-up tells
// them apart.
TEST(Hearing, SoundPatterns)
{
    for (Throat voice : VOICES) {
        std::vector<int16_t> port = say("port five", voice), quiet = port;
        for (int16_t& v : quiet) v /= 3;
        quiet.insert(quiet.begin(), 4000, 0);
        const std::string a = sound_pattern(port, Ear::RATE), b = sound_pattern(quiet, Ear::RATE),
                          c = sound_pattern(say("starboard ten", voice), Ear::RATE);
        EXPECT_TRUE(SoundPattern::valid(a));
        EXPECT_LT(SoundPattern::distance(a, b), 1);
        EXPECT_GT(SoundPattern::distance(a, c), 1.3);
    }
    EXPECT_EQ(sound_pattern({}, Ear::RATE), "");
    EXPECT_EQ(sound_pattern(std::vector<int16_t>(16000), Ear::RATE), "");
}
