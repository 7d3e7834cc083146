#include "base/file.h"
#include "scenes/speaker/crew_bank.h"
#include "scenes/speaker/speaker.h"
#include "tests/temp_folder.h"
#include <cmath>
#include <gtest/gtest.h>

namespace {

std::string number(size_t n)
{
    return {char(n & 255), char(n >> 8 & 255), char(n >> 16 & 255), char(n >> 24 & 255)};
}

// One whole line and the two pieces of another
std::string small_bank()
{
    const auto entry = [](std::string_view role, std::string_view text, int at, int length, int piece) {
        return "\"" + CrewBank::key(role, text) + "\":[" + std::to_string(at) + "," + std::to_string(length)
            + "," + std::to_string(piece) + "]";
    };
    const std::string index = "{" + entry("helm", "Midships, Sir.", 0, 300, 0) + ","
        + entry("helm", "@Steer one two", 300, 400, 1) + "," + entry("helm", "@five, Sir.", 700, 200, 1)
        + "}";
    return "CRW1" + number(index.size()) + index + "OggS" + std::string(296, 'o') + std::string(600, '\1');
}

}

TEST(CrewBank, FindsWholeLinesAndPutsCoursesTogether)
{
    const TempFolder folder;
    const auto file = folder.path / "crew.pcm";
    ASSERT_TRUE(write_file(file, small_bank()));
    const CrewBank bank(file);
    ASSERT_TRUE(bank.ready());
    EXPECT_EQ(bank.line("helm", " midships, sir. ")->ogg.size(), 300u);
    EXPECT_EQ(bank.line("helm", "Steer one-two-five, Sir.")->samples.size(), 200u + 552 + 100);
    for (const char* unknown :
        {"Steer one-two-six, Sir.", "Steer three-six-zero, Sir.", "Steer one-two-five.", "Port ten, Sir."})
        EXPECT_FALSE(bank.has("helm", unknown) || bank.line("helm", unknown)) << unknown;
}

TEST(CrewBank, RefusesWhatIsDamaged)
{
    const TempFolder folder;
    const std::string good = small_bank();
    const std::string bad[] = {"", "CRW1", good.substr(0, 100), good.substr(0, good.size() - 1),
        "CRW3" + good.substr(4), "CRW2" + good.substr(4), "CRW1" + number(1u << 31) + good.substr(8)};
    for (const std::string& bytes : bad) {
        ASSERT_TRUE(write_file(folder.path / "crew.pcm", bytes));
        EXPECT_FALSE(CrewBank(folder.path / "crew.pcm").ready()) << bytes.size();
    }
    EXPECT_FALSE(CrewBank(folder.path / "none").ready());
}

TEST(Speaker, AllAreEquallyLoud)
{
    for (int i = 0; i < VALUES<Speaker>; ++i) {
        const auto who = Speaker(i);
        const Speech::Sound s = Speech::say("Starboard ten, Sir. Vessel fine on the port bow.", who);
        // Twice one pole at 300 Hz: about what the ear makes of bass
        const double up = 1 - std::exp(-2 * 3.14159 * 300 / s.rate);
        double sum = 0, slow = 0, slower = 0;
        for (int16_t v : s.samples) {
            slow += up * (v - slow);
            slower += up * (v - slow - slower);
            sum += (v - slow - slower) * (v - slow - slower);
        }
        const double level = 10 * std::log10(sum / double(s.samples.size())) - 20 * std::log10(32767);
        EXPECT_NEAR(level, -25.4, 1) << int(who);
        EXPECT_GT(double(s.samples.size()) / s.rate, 1.5);
    }
}
