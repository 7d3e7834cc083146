/*
 * Feeds frame times in ms to a FrameWindow and checks its summary, which covers the latest 240
 * frames.
 */
#include "scenes/kit/frame_window.h"
#include <gtest/gtest.h>

TEST(FrameWindow, TellsOfTheLatestFrames)
{
    FrameWindow w;
    for (int i = 0; i < 4; ++i) w.record(16);
    EXPECT_EQ(w.summary("Home"), "Home   ·   Waiting for frames");
    for (int i = 0; i < 300; ++i) w.record(20);
    EXPECT_EQ(w.summary("Home"), "Home   ·   50.0 FPS   ·   p95 20 ms   ·   0/240 over 100 ms");
    // (227 × 20 + 13 × 120) / 240 = 25.4 ms, or 39.3 FPS; 13 frames are just over 5%, so p95 jumps
    // to 120.
    for (int i = 0; i < 13; ++i) w.record(120);
    EXPECT_EQ(w.summary("Home"), "Home   ·   39.3 FPS   ·   p95 120 ms   ·   13/240 over 100 ms");
}
