#include "scenes/kit/draw_plan.h"
#include <gtest/gtest.h>

TEST(DrawPlan, ScaleByDeviceAndWindow)
{
    const RenderCaps phone{.device = DeviceClass::phone, .light = true},
        weak{.device = DeviceClass::phone, .light = true, .weak = true},
        light{.device = DeviceClass::light_pc, .light = true}, pc;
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
    EXPECT_EQ(samples({.preset = Preset::high, .level = 1, .ultra = true}), 2);
    EXPECT_EQ(samples({.preset = Preset::high, .level = 1}), 0);
    EXPECT_EQ(samples({Preset::low}), 0);
}

TEST(DrawPlan, WeakGraphics)
{
    for (const char* name :
        {"Adreno (TM) 506", "Adreno 612", "Mali-G52 MC2", "Mali-T830", "PowerVR Rogue GE8320"})
        EXPECT_TRUE(weak_gpu(name)) << name;
    for (const char* name : {"Adreno (TM) 640", "Mali-G78", "Mali-G710", "NVIDIA GeForce", "llvmpipe"})
        EXPECT_FALSE(weak_gpu(name)) << name;
}
