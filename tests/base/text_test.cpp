#include "base/log.h"
#include "base/options.h"
#include "base/text.h"
#include "base/units.h"
#include <clocale>
#include <gtest/gtest.h>

TEST(Text, FormatsNumbers)
{
    EXPECT_EQ(fixed(-0.04, 1), "0.0");
    EXPECT_EQ(fixed(-0.4), "0");
    EXPECT_EQ(fixed(-10.05, 1), "-10.1");
    EXPECT_EQ(three_figures(359.7), "000");
    EXPECT_EQ(three_figures(-1), "359");
    EXPECT_EQ(three_figures(4.6), "005");
    const std::pair<double, const char*> clocks[]
        = {{-5, "00:00"}, {75.9, "01:15"}, {3599.9, "59:59"}, {3725, "1:02:05"}, {36000, "10:00:00"}};
    for (auto [seconds, text] : clocks) EXPECT_EQ(clock(seconds), text);
}

TEST(Text, ParsesWholeNumbersAndRealsStrictly)
{
    EXPECT_EQ(parse_real("-1.5e2"), -150);
    EXPECT_EQ(parse_whole("-12"), -12);
    for (auto bad : {"", " 1", "1 ", "1,5", "inf", "nan", "1e999", "0x10", "1.5.2"})
        EXPECT_FALSE(parse_real(bad)) << bad;
    for (auto bad : {"", "1.0", "99999999999999999999"}) EXPECT_FALSE(parse_whole(bad)) << bad;
}

TEST(Text, ChecksUtf8)
{
    for (auto good : {"", "Ω→★", "\xf4\x8f\xbf\xbf"}) EXPECT_TRUE(valid_utf8(good)) << good;
    for (auto bad : {"\x80", "\xc0\xaf", "\xe2\x86", "\xed\xa0\x80", "\xf4\x90\x80\x80", "a\xff"})
        EXPECT_FALSE(valid_utf8(bad)) << bad;

    EXPECT_EQ(first_chars("→→a", 2), "→→");
    EXPECT_EQ(char_count("→\xff"
                         "a"),
        3u);
    for (char32_t c : {U'a', U'é', U'→', U'🚢'}) {
        std::string s;
        append_char(s, c);
        std::string_view view = s;
        EXPECT_EQ(next_char(view), c);
        EXPECT_TRUE(view.empty());
    }
}

TEST(Options, ReadsOrSaysWhatIsWrong)
{
    bool es = false;
    int ships = 1;
    double speed = 0;
    std::optional<double> wind;
    std::string folder;
    const Option table[] = {
        {"es", &es, "draw with OpenGL ES"},
        {"ships", &ships, "", 0, 60},
        {"speed", &speed, ""},
        {"wind", &wind, ""},
        {"gallery", &folder, ""},
    };
    auto read = [&](std::vector<const char*> args, std::vector<std::string>* words = nullptr) {
        args.insert(args.begin(), "program");
        return read_options(table, {const_cast<char**>(args.data()), args.size()}, words).value_or("");
    };

    std::vector<std::string> words;
    EXPECT_EQ(read({"--es", "trials", "--speed", "-2.5", "--gallery=a=b", "--ships=7"}, &words), "");
    EXPECT_TRUE(es && speed == -2.5 && folder == "a=b" && ships == 7 && !wind);
    EXPECT_EQ(words, std::vector<std::string>{"trials"});

    EXPECT_EQ(read({"--sped=2"}), "There is no option --sped.");
    EXPECT_EQ(read({"--speed"}), "--speed needs a value.");
    EXPECT_EQ(read({"--speed=nan"}), "--speed needs a number, not \"nan\".");
    EXPECT_EQ(read({"--ships=2.5"}), "--ships needs a whole number, not \"2.5\".");
    EXPECT_EQ(read({"--ships=61"}), "--ships lies between 0 and 60.");
    EXPECT_EQ(read({"--es=1"}), "--es takes no value.");
    EXPECT_EQ(read({"trials"}), "\"trials\" is no option: options begin with --.");
    EXPECT_EQ(ships, 7);
}

TEST(Log, CanBeHeard)
{
    std::string heard;
    {
        LogCapture capture(
            [&](LogLevel level, std::string_view text) { heard = text, heard += char('0' + int(level)); });
        log_warning("depth {}", 5);
    }
    EXPECT_EQ(heard, "depth 51");
}

TEST(Units, FollowTheChoice)
{
    EXPECT_EQ(dist(1.234, Units::nautical), "1.23 nm");
    EXPECT_EQ(dist(1.234, Units::metric), "2.29 km");
    EXPECT_EQ(speed(12.3, Units::nautical), "12.3 kn");
    EXPECT_EQ(speed(12.3, Units::metric), "22.8 km/h");
}
