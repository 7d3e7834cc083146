#include "scenes/world/frame_pace.h"
#include <gtest/gtest.h>

// Slow frames cost resolution, a twentieth a second and only so much; quick ones give it back.
TEST(FramePace, FitsTheResolution)
{
    const struct {
        Preset preset;
        double from, frame, to;  // s a frame
    } cases[] = {
        {Preset::medium, 1, 0.04, 0.8},
        {Preset::low, 0.7, 0.05, 0.55},
        {Preset::low, 0.55, 0.01, 0.7},
        {Preset::medium, 0.9, 0.03, 0.9},
        {Preset::high, 1, 0.1, 1},
    };
    for (const auto& c : cases) {
        FramePace pace;
        pace.average = c.frame;
        double scale = c.from;
        for (double t = 0; t < 10; t += c.frame)
            if (pace.step(c.frame)) scale = pace.fit(c.preset, scale);
        EXPECT_NEAR(scale, c.to, 1e-9) << PRESET(c.preset) << " " << c.frame;
    }
}
