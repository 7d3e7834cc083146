/*
 * Plays sessions of the app on a phone, one after another over the same file, and checks when the
 * next one starts with lighter graphics. A session that is destroyed without closed() or
 * background(true) counts as interrupted, which is how the tests kill one. effective() lays the
 * session's limits over the saved settings, restore() lifts them, and report() puts the state into
 * text for support.
 */
#include "base/file.h"
#include "scenes/kit/mobile_session.h"
#include "tests/temp_folder.h"
#include <gtest/gtest.h>

namespace {

const SystemFacts ROOMY{.memory = 6000, .memory_free = 2000}, SMALL{.memory = 3000, .memory_free = 300};

struct Phone : testing::Test {
    TempFolder folder;
    std::filesystem::path path = folder / "mobile-session.cfg";
    ShellSettings saved{true};

    MobileSession start(const SystemFacts& facts = ROOMY, bool weak_gpu = false)
    {
        MobileSession s(path);
        s.start(weak_gpu, facts, {1400, 630});
        return s;
    }
};

}

// What the sessions before did, from the oldest on, and what the next one makes of it.
TEST_F(Phone, IsCarefulAfterTwoInterruptedSessions)
{
    enum End { killed, closed, killed_in_background, killed_after_it };
    // Going to the background clears the count as closing does. One killed after coming back is
    // interrupted again, but counts as the first. Safe mode itself outlasts clean sessions, as the
    // last case shows.
    const std::pair<std::vector<End>, bool> cases[] = {
        {{}, false}, {{killed}, false}, {{killed, killed}, true}, {{killed, closed, killed}, false},
        {{killed, killed_in_background, killed}, false}, {{killed, killed_after_it}, false},
        {{killed, killed, closed, closed}, true},  // until he restores his own
    };
    for (auto& [ends, safe] : cases) {
        std::filesystem::remove(path);
        for (End end : ends) {
            MobileSession s = start();
            s.track("crossing_giveway");
            if (end == closed) s.closed();
            if (end == killed_in_background || end == killed_after_it) s.background(true);
            if (end == killed_after_it) s.background(false);
        }
        EXPECT_EQ(start().safe, safe) << testing::PrintToString(ends);
    }
}

TEST_F(Phone, LeavesSafeModeByHand)
{
    saved.quality = GraphicsLevel::high, saved.fps_limit = 60;
    // Two sessions dropped at once, without closed(), are the two interruptions that make the
    // third careful.
    start(), start();
    MobileSession s = start();
    // The limits go into settings of the session's own; those of the user must stay as they are,
    // for restore() to give them back.
    const ShellSettings& light = s.effective(saved);
    EXPECT_EQ(light.quality, GraphicsLevel::low);
    EXPECT_EQ(light.target_fps(), 30);
    EXPECT_TRUE(light.battery_saver && light.adaptive);
    EXPECT_EQ(saved.quality, GraphicsLevel::high);
    EXPECT_TRUE(s.reason().starts_with("Safe Mode"));

    s.restore();
    // The same object, not an equal one: nothing is laid over it any more.
    EXPECT_EQ(&s.effective(saved), &saved);
    EXPECT_EQ(s.reason(), "");
    EXPECT_FALSE(start().safe);  // although this one was interrupted, too

    // Memory pressure lies outside what restore() lifts, so low quality stays for the rest of the
    // session.
    s.low_memory();
    s.restore();  // until the program starts again
    EXPECT_EQ(s.effective(saved).quality, GraphicsLevel::low);
}

TEST_F(Phone, SparesAWeakDeviceUntilItsOwnerSaysOtherwise)
{
    MobileSession s = start(SMALL);
    s.first_look(saved);
    EXPECT_TRUE(s.weak && s.low_free && saved.gpu_note);
    EXPECT_EQ(s.effective(saved).quality, GraphicsLevel::low);
    // A weak device gets low quality but, unlike safe mode, no battery saver.
    EXPECT_FALSE(s.effective(saved).battery_saver);
    // restore() is kept in the file: the next start, on a weak GPU, neither overrides nor sets the
    // note again, though lean() still holds.
    s.restore(), s.closed();

    saved.gpu_note = false;
    s = start(ROOMY, true);
    s.first_look(saved);
    EXPECT_FALSE(s.overriding() || saved.gpu_note);
    EXPECT_TRUE(s.lean());
    EXPECT_FALSE(start({}).weak);  // a system that doesn't tell its memory
}

// An empty, damaged or foreign file is no interrupted session.
TEST_F(Phone, ReadsNothingIntoABadFile)
{
    // A flag has to be a real boolean within its section: text, a number or a value cut short
    // doesn't count, and then neither does the streak beside it.
    for (const char* text : {"", "[session]\n", "[session]\nactive=\"true\"\nstreak=1\n", "active=true",
             "[session]\nactive=1\nstreak=2\nsafe=\"yes\"\n", "[session]\nactive=tr"}) {
        ASSERT_TRUE(write_file(path, text));
        EXPECT_FALSE(start().overriding()) << text;
    }
    // An id with a space, a line break or a leading digit is not taken over; a line break would
    // also split the report's line.
    for (const char* id : {"a b", "4ships", "", "\\u0000", "a\\nb"}) {
        ASSERT_TRUE(write_file(path, "[session]\nactive=false\nscenario=\"" + std::string(id) + "\"\n"));
        EXPECT_NE(start().report({}).find("Previous scenario: none\n"), std::string::npos) << id;
    }
    // The number is far beyond 2147483647, the largest 32-bit int, and must neither wrap to a
    // small or negative streak nor spoil the rest of the file.
    ASSERT_TRUE(write_file(path, "[session]\nactive=true\nstreak=99999999999\nmore=1\n"));
    EXPECT_TRUE(start().safe);
}

TEST_F(Phone, ReportsFifteenLines)
{
    // This session is dropped unclosed, so the next reports m_pilot as its previous scenario and
    // an unclean end, but one interruption is not yet safe mode.
    start().track("m_pilot");
    MobileSession s = start();
    s.track("fog");
    s.low_memory();
    const SupportFacts facts{.version = "1.2",
        .system = {.memory = 3500.5, .adapter = "Mali-G76", .system = "Linux"},
        .es = true,
        .window = {1400, 630},
        .graphics = "LOW",
        .screen = "settings",
        .scale = 0.65,
        .battery_saver = true,
        .bridge_frames = "Bridge",
        .menu_frames = "Menu"};
    EXPECT_EQ(s.report(facts), R"(TARNE VARIVAZOD 1.2
Model: unavailable | OS: Linux
GPU: Mali-G76 | Renderer: OpenGL ES (unavailable)
Start window: (1400, 630) | Current: (1400, 630)
Graphics (bridge target): LOW
Current viewport 3D scale (settings): 0.650 | Battery saver: true | Adaptive: false
Safe Mode: false | Weak device: false | Memory pressure: true | Warnings: 1 | Low free at start: false
Bridge
Menu
RAM total: 3500.5 MiB | Available: unavailable
Engine static: unavailable | Peak: unavailable | Video: unavailable
Last scenario: fog
Previous scenario: m_pilot
Previous session unclean: yes | Session file writable: true
An interrupted session does not establish the cause of an exit.)");

    // No folder can be made where a file is, so the write that background() causes has to fail and
    // clear writable.
    s.path = path / "beneath a file";
    s.background(true);
    EXPECT_FALSE(s.writable);
}
