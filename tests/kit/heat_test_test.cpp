/*
 * Feeds made-up frame times to a heat test and checks its log, its result and the sentence made
 * from that. A test goes through start(), then feed() for each frame until that returns true, then
 * finish(), which returns the result as text that KeyFile::Value can parse. No real time passes:
 * the test's clock is the sum of the frame times.
 */
#include "base/file.h"
#include "base/key_file.h"
#include "base/text.h"
#include "scenes/kit/heat_test.h"
#include "tests/temp_folder.h"
#include <gtest/gtest.h>

namespace {

struct Heat : testing::Test {
    TempFolder folder;
    HeatTest test{folder / "soak_log.txt"};

    // Frames of so many ms; whether the last one ended the test.
    bool run(double seconds, double ms)
    {
        // The small tolerance keeps rounding in the sum from adding a frame: 60 s of 20 ms are to
        // be 3000 frames.
        bool over = false;
        for (double t = 0; t < seconds - 1e-6 && !over; t += ms / 1000) over = test.feed(ms, {0.9, 3, 4});
        return over;
    }
    KeyFile::Value result() { return KeyFile::Value::parse(test.finish({})); }
    std::vector<std::string> lines() const
    {
        std::vector<std::string> all;
        for (auto line : split(*read_file(test.log), '\n')) all.emplace_back(line);
        return all;
    }
};

}

TEST_F(Heat, GetsWarmInTwoMinutes)
{
    test.start(2, "HIGH · a laptop");
    EXPECT_FALSE(run(60, 20));
    // 194 frames of 310 ms make 60.14 s, which takes the total past two minutes well before the 70
    // s are up.
    EXPECT_TRUE(run(70, 310));  // no frame ends where a row does
    const std::string r = test.finish({0.9, 3, 4});
    const std::vector<std::string> log = lines();
    ASSERT_EQ(log.size(), 7);  // two headlines, three rows, the result, and the last line's end
    EXPECT_EQ(log[2], "1, 50.0, 20.00, 20.0, 90, 3");
    EXPECT_TRUE(log[4].starts_with("3, 3.2, 310.00, 310.0, 90, 3")) << log[4];
    EXPECT_EQ(log[5], "RESULT: " + soak_text(r));
    for (const char* part : {" · 2.0 min · FPS start 50.0 → end 3.2 · average frame ",
             " · 3D scale at end 90% · "
             "adaptive level 3 (4 steps down) · HIGH · a laptop · End window ",
             " · peak 310.0 ms · "})
        EXPECT_NE(soak_text(r).find(part), std::string::npos) << soak_text(r);
}

TEST_F(Heat, CountsFrames)
{
    test.start(20, "");
    // Of 1000 frames 940 take 20 ms, 40 take 60 and 20 take 12000. The 950th in order is 60 and
    // the 990th is 12000, which is reported as 10000. They last about 261 s of the 20 minutes, so
    // the test isn't complete.
    for (int i = 0; i < 1000; ++i) test.feed(i < 940 ? 20 : i < 980 ? 60 : 12000, {});
    const KeyFile::Value r = result();
    EXPECT_EQ(r["p95_ms"], 60);
    EXPECT_EQ(r["p99_ms"], 10000);
    EXPECT_EQ(r["slow50"], 60);
    EXPECT_EQ(r["slow100"], 20);
    EXPECT_EQ(r["complete"], false);
}

TEST_F(Heat, StoppedAtOnce)
{
    test.start(20, "");
    run(20, 40);
    const std::string text = test.finish({});
    const auto r = KeyFile::Value::parse(text);
    // With only 20 s of frames the start and the end are measured over the same ones.
    EXPECT_EQ(r["fps_start"], 25);
    EXPECT_EQ(r["fps_end"], 25);
    EXPECT_EQ(r["end_seconds"], 20);
    EXPECT_NE(soak_text(text).find("0.3 min (stopped early)"), std::string::npos);
    // A new start forgets the frames before it, and an average over none is 0.
    test.start(20, "");
    EXPECT_EQ(result()["avg_ms"], 0);
}

// A disk that is full, or a folder that isn't there, costs the log alone.
TEST_F(Heat, GoesOnWithoutALog)
{
    test.log = folder / "nowhere" / "soak_log.txt";
    test.start(1, "");
    EXPECT_TRUE(run(61, 33));
    EXPECT_FALSE(test.logged);
    EXPECT_EQ(result()["complete"], true);
}

TEST(SoakText, OfWhateverTheFileHolds)
{
    EXPECT_EQ(soak_text("{}"), "No heat test has been run yet.");
    // Fields of the wrong type read as zero or empty, and a missing scale as 100%. Without a
    // "complete" field the test isn't called stopped early.
    EXPECT_EQ(soak_text(R"({"date":"then","minutes":20.0,"avg_ms":"x","frames":-1,"info":3})"),
        "then · 20.0 min · FPS start 0.0 → end 0.0 · average frame 0.0 ms · 3D scale at end 100% · adaptive "
        "level 0 "
        "(0 steps down) · ");
}
