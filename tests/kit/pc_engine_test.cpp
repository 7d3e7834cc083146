/*
 * Starts the PC engine again and again over one folder and checks which OpenGL it takes. boot()
 * chooses from what earlier starts left in engine.cfg and boot.flag; started_ok() reports that the
 * menu was reached, closed_by_user() an end by hand. An object destroyed without either is a start
 * that failed. Counts carry over from start to start, so tests with several cases call fresh() in
 * between.
 */
#include "base/file.h"
#include "scenes/kit/pc_engine.h"
#include "tests/temp_folder.h"
#include <gtest/gtest.h>

using Api = PcEngine::Api;

namespace {

struct Pc : testing::Test {
    TempFolder folder;

    enum End { killed, closed, menu };
    Api start(End end = killed)
    {
        PcEngine pc(folder.path);
        const Api api = pc.boot();
        if (end == menu) pc.started_ok();
        if (end != killed) pc.closed_by_user();
        return api;
    }
    Api after(const std::vector<End>& ends)
    {
        for (End end : ends) start(end);
        PcEngine next(folder.path);
        const Api api = next.boot();
        // Closed by hand, so that asking for the choice doesn't itself count as a failed start.
        next.closed_by_user();
        return api;
    }
    void fresh()
    {
        std::filesystem::remove(folder / "engine.cfg");
        std::filesystem::remove(folder / "boot.flag");
    }
};

}

// The folder is made by the first start that has something to keep.
TEST_F(Pc, CountsItsVeryFirstStart)
{
    const auto user = folder / "not yet";
    // Each temporary is gone at the end of its statement, so two have failed before the third
    // boots.
    for (Api api : {Api::gl, Api::gl, Api::es}) EXPECT_EQ(PcEngine(user).boot(), api);
}

// One that reaches the menu, or is closed before by hand, has done nothing wrong.
TEST_F(Pc, TakesTheOtherOpenGLAfterTwoUnfinishedStarts)
{
    // Reaching the menu clears the count, while closing by hand neither adds to it nor clears it:
    // {killed, closed, killed} still makes two. After two failures with each of the two it is back
    // at the first.
    const std::pair<std::vector<End>, Api> cases[] = {
        {{}, Api::gl}, {{killed}, Api::gl}, {{killed, killed}, Api::es}, {{killed, menu, killed}, Api::gl},
        {{closed, closed, closed}, Api::gl}, {{killed, closed, killed}, Api::es},
        {{killed, killed, menu, killed}, Api::es},
        {{killed, killed, killed, killed}, Api::gl},  // which fails as well
    };
    for (auto& [ends, api] : cases) {
        fresh();
        EXPECT_EQ(after(ends), api) << testing::PrintToString(ends);
    }
}

// Nothing shows yet, so he double-clicks again, and again. Only a start that is gone has failed.
TEST_F(Pc, CountsNoStartThatIsStillUnderWay)
{
    std::vector<PcEngine> starts;
    for (int i = 0; i < 4; ++i) {
        starts.emplace_back(folder.path);
        EXPECT_EQ(starts.back().boot(), Api::gl);
    }
    starts[1].started_ok();
    starts[2].closed_by_user();
    // Only now are the starts gone; those without a report turn into failures here, not while they
    // were alive.
    starts.clear();  // the first has never reached the menu
    EXPECT_EQ(after({killed}), Api::es);
}

TEST_F(Pc, TriesTheFirstOnceMoreAfterFiveGoodStarts)
{
    // The first two fail and four good ones follow with the other OpenGL; the {menu} below is the
    // fifth, after which the first gets its second chance.
    EXPECT_EQ(after({killed, killed, menu, menu, menu, menu}), Api::es);
    EXPECT_EQ(after({menu}), Api::gl);
    EXPECT_EQ(after({killed, killed}), Api::es);
    // Six good starts would be enough, but the second chance has been used up.
    EXPECT_EQ(after({menu, menu, menu, menu, menu, menu}), Api::es);  // not again
}

TEST_F(Pc, SaysWhatRunsAndWhy)
{
    // Two failed starts make the next one switch, which is what the first hint tells.
    start(), start();
    PcEngine pc(folder.path);
    pc.running(pc.boot());
    EXPECT_EQ(pc.hint(),
        "A start did not finish, so the engine was changed to OPENGL ES. Choose OPENGL to try the "
        "default again.");
    ASSERT_TRUE(pc.choose(Api::gl));
    EXPECT_EQ(pc.hint(), "Restart the simulator to use OPENGL.");
    pc.started_ok();

    pc = PcEngine(folder.path);
    pc.running(pc.boot());
    EXPECT_EQ(pc.hint(), "");
    ASSERT_TRUE(pc.choose(Api::es));
    pc.started_ok();

    // The old start is replaced before the new one boots; it had reached the menu and so leaves no
    // failure behind.
    pc = PcEngine(folder.path);
    EXPECT_EQ(pc.boot(), Api::es);
    pc.running(Api::gl);  // its context couldn't be had
    EXPECT_EQ(pc.hint(), "OPENGL ES is not available on this PC. Running OPENGL.");
    // The choice is kept although something else runs, and the hint names both.
    EXPECT_EQ(pc.selected(), Api::es);

    pc = PcEngine(folder.path);  // that start is gone
    // Together with the start just replaced, which never reached the menu, this is the second
    // failure with the chosen engine, and the choice is given up.
    start();
    pc = PcEngine(folder.path);
    pc.running(pc.boot());
    EXPECT_EQ(pc.hint(), "The last starts did not finish. The graphics engine is back to automatic.");
    EXPECT_EQ(pc.info({.adapter = "llvmpipe", .emulated = true, .driver = "4.5"}, {1280, 720}),
        "OPENGL (4.5) · llvmpipe · 1280×720 window · SOFTWARE DRAWING: install or update the graphics "
        "driver");

    ASSERT_TRUE(write_file(folder / "full", ""));
    pc = PcEngine(folder / "full");  // no folder can be made there
    // A choice that can't be written isn't taken over either.
    EXPECT_FALSE(pc.choose(Api::es));
    EXPECT_EQ(pc.selected(), Api::gl);
}

TEST_F(Pc, StartsWhateverItsFilesHold)
{
    for (const char* text : {"", "[engine]", "[engine]\nid=\"vulkan\"\nauto=true\nfails=7",
             "[engine]\nid=1\nfails=\"x\"", "\xff\xfe"}) {
        fresh();
        ASSERT_TRUE(write_file(folder / "engine.cfg", text));
        EXPECT_EQ(start(closed), Api::gl) << text;
    }
    fresh();
    // An empty flag still counts as one unfinished start, so a single further one is enough for
    // the switch.
    ASSERT_TRUE(write_file(folder / "boot.flag", ""));  // a power cut
    EXPECT_EQ(after({killed}), Api::es);
}
