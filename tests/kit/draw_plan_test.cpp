/*
 * Checks the drawing plan made from device, quality and window size: the scale of the 3D view,
 * samples, shadow distance, water and the period of the screens. Each case is a pure call of
 * draw_plan() with a table of expected results. The last test sorts graphics adapters by name into
 * weak and others.
 */
#include "scenes/kit/draw_plan.h"
#include <gtest/gtest.h>

TEST(DrawPlan, ScaleByDeviceAndWindow)
{
    const RenderCaps phone{.device = DeviceClass::phone, .light = true},
        weak{.device = DeviceClass::phone, .light = true, .weak = true},
        light{.device = DeviceClass::light_pc, .light = true}, pc;
    // On a light PC the view is held to 900 lines: 1080 gives 900 / 1080, and 720 stays whole.
    // 4320 lines would give 0.21 and stop at the floor of 0.33. The phone keeps full size at
    // 2400×1080 but comes down to 900 lines at 1200.
    const std::tuple<RenderCaps, Quality, glm::ivec2, double> cases[] = {
        {pc, {Preset::high}, {3840, 2160}, 1},
        {light, {Preset::high}, {1920, 1080}, 900 / 1080.0},
        {light, {Preset::high}, {1280, 720}, 1},
        {light, {Preset::high}, {7680, 4320}, 0.33},
        {phone, {Preset::medium}, {2400, 1080}, 1},
        {phone, {Preset::medium}, {2000, 1200}, 900 / 1200.0},
        {weak, {Preset::low}, {1600, 720}, 0.7},
    };
    for (auto& [caps, quality, window, scale] : cases)
        EXPECT_NEAR(draw_plan(caps, quality, window).view.scale, scale, 1e-9)
            << int(caps.device) << " " << window.y;
}

TEST(DrawPlan, SamplesAndSmoothing)
{
    auto samples = [](Quality q) { return draw_plan({}, q, {1280, 720}).view.samples; };
    EXPECT_EQ(samples({Preset::high}), 2);
    EXPECT_EQ(samples({.preset = Preset::high, .ultra = true}), 4);
    // Ultra gives way first: at level 1 it falls from 4 samples to 2, while plain high goes from 2
    // to 0.
    EXPECT_EQ(samples({.preset = Preset::high, .level = 1, .ultra = true}), 2);
    EXPECT_EQ(samples({.preset = Preset::high, .level = 1}), 0);
    EXPECT_EQ(samples({Preset::low}), 0);
}

// Each level draws less, and none makes a new mesh of the sea.
TEST(DrawPlan, GivesWayLevelByLevel)
{
    const RenderCaps pc, light{.device = DeviceClass::light_pc, .light = true};
    const struct {
        Quality quality;
        double scale, shadows;
        int water;
        double screens;
    } cases[] = {
        {{Preset::high}, 1, 600, 2, 0.1},
        {{.preset = Preset::high, .level = 1}, 1, 300, 1, 0.1},
        {{.preset = Preset::medium, .level = 4}, 0.9, 300, 0, 0.1},
        {{.preset = Preset::high, .level = 5}, 0.875, 220, 1, 0.1},
        {{.preset = Preset::high, .level = 8}, 0.8, 220, 0, 0.1},
        {{.preset = Preset::low, .level = 2}, 0.6, 250, 0, 0.125},
        {{.preset = Preset::low, .level = 8}, 0.5, 220, 0, 0.125},
        {{.preset = Preset::low, .saver = true}, 0.65, 220, 0, 0.15},
        {{.preset = Preset::high, .menu = true}, 0.95, 400, 1, 1},
        {{.preset = Preset::high, .ultra = true, .menu = true}, 0.85, 400, 1, 1},
    };
    for (auto& c : cases) {
        const DrawPlan p = draw_plan(pc, c.quality, {1280, 720});
        Quality full = c.quality;
        full.level = 0;
        // Compared without a tolerance, so the plan has to reach exactly these doubles.
        EXPECT_EQ(std::tuple(p.view.scale, p.view.shadow_distance, p.water, p.screen_period),
            std::tuple(c.scale, c.shadows, c.water, c.screens))
            << PRESET(c.quality.preset) << " " << c.quality.level;
        // The same quality at level 0 has to have as many cells, or changing level would build a
        // new mesh.
        EXPECT_EQ(p.sea_cells, draw_plan(pc, full, {1280, 720}).sea_cells);
    }
    EXPECT_EQ(draw_plan(light, {.preset = Preset::low, .saver = true}, {1280, 720}).view.scale, 0.5);
}

TEST(DrawPlan, WeakGraphics)
{
    // The model number decides, with or without "(TM)": Adreno 612 is weak, 640 is not.
    for (const char* name :
        {"Adreno (TM) 506", "Adreno 612", "Mali-G52 MC2", "Mali-T830", "PowerVR Rogue GE8320"})
        EXPECT_TRUE(weak_gpu(name)) << name;
    for (const char* name : {"Adreno (TM) 640", "Mali-G78", "Mali-G710", "NVIDIA GeForce", "llvmpipe"})
        EXPECT_FALSE(weak_gpu(name)) << name;
}
