#include "scenes/world/benchmark.h"
#include <gtest/gtest.h>

TEST(Benchmark, ShowsAllViewsAndCountsTheSlowFrames)
{
    Benchmark b;
    Outlook view{.yaw = 12};
    b.start();
    int seen = 0;
    for (int i = 0; b.t; ++i) {
        b.step(i % 50 == 49 ? 0.1 : 0.02, view, Preset::medium);
        seen |= 1 << int(view.from);
    }
    EXPECT_EQ(seen, 7);
    EXPECT_EQ(view.from, Outlook::From::bridge);
    EXPECT_EQ(view.yaw, 0);
    EXPECT_EQ(b.result, "BENCHMARK MEDIUM: avg 46 FPS (21.6 ms) · 1% low 10 FPS · worst 100 ms");
}
