#include "tests/engine/allocations.h"
#include "tests/shell/shell_app.h"

namespace {

// What the application asks, without it.
struct Machine {
    ShellSettings settings{false};
    Graphics graphics;

    explicit Machine(const RenderCaps& caps = {})
        : graphics(settings, caps, MobileSession(), nullptr)
    {
        settings.quality = GraphicsLevel::high;
        graphics.pace({1280, 720}, 1 / 60.);
    }
    // Frames of so many ms; how often the quality has changed.
    int run(double seconds, double ms, Screen at = Screen::play, bool steady = true)
    {
        int changes = 0;
        for (double t = 0; t < seconds; t += ms / 1000) changes += graphics.frame({.whole = ms}, at, steady);
        return changes;
    }
};

}

TEST(Graphics, GivesWayOnTheBridgeAlone)
{
    Machine m;
    EXPECT_EQ(m.run(60, 80, Screen::menu), 0);
    EXPECT_EQ(m.run(60, 80, Screen::play, false), 0);
    EXPECT_EQ(m.run(0.9, 80), 0);  // what the bridge brought up
    EXPECT_EQ(m.run(5, 80), 1);
    EXPECT_EQ(m.graphics.quality(false).level, 1);
    EXPECT_EQ(m.graphics.summary({1280, 720}), "HIGH · 100% · 60 FPS cap · adaptive −1");
    EXPECT_EQ(m.run(60, 16.7), 1);
    m.run(40, 80);
    m.settings.adaptive = false;
    m.graphics.pace({1280, 720}, 0);
    EXPECT_EQ(m.run(60, 80), 0);
    EXPECT_EQ(m.graphics.quality(false).level, 0);
}

// A PC for which the picture stays too slow is spared for good, unless the trainee has chosen it so.
TEST(Graphics, SparesASlowPC)
{
    const RenderCaps light{.device = DeviceClass::light_pc}, no_card{.software = true},
        phone{.device = DeviceClass::phone, .software = true};
    const struct {
        RenderCaps caps;
        bool may;
        double ms;
        GraphicsLevel quality;
        bool saver;
    } cases[] = {
        {light, true, 80, GraphicsLevel::low, false},
        {light, true, 300, GraphicsLevel::high, true},
        {light, false, 300, GraphicsLevel::high, false},
        {no_card, true, 300, GraphicsLevel::high, true},
        {{}, true, 300, GraphicsLevel::high, false},
        {phone, true, 300, GraphicsLevel::high, false},
    };
    for (auto& c : cases) {
        Machine m(c.caps);
        m.settings.pc_tune = c.may;
        m.run(14, c.ms, Screen::menu);
        EXPECT_EQ(std::pair(m.settings.quality, m.settings.battery_saver), std::pair(c.quality, c.saver))
            << c.ms;
        EXPECT_EQ(m.graphics.news.empty(), c.quality == GraphicsLevel::high && !c.saver);
    }
}

TEST(Graphics, AllocatesNothingInAFrame)
{
    Machine m;
    m.graphics.start_heat_test(20);
    m.run(2, 16.7);
    const long before = allocations();
    m.run(50, 16.7);
    EXPECT_EQ(allocations(), before);
}

TEST_F(ShellApp, MeasuresTheBridge)
{
    const auto& text = app->graphics;
    menu();
    app->benchmark();
    while (!app->idle()) frame();
    frame(2);
    EXPECT_EQ(engine->frame.cap, Frame::Cap::none);
    app->world->benchmark.t = 19.8;
    frame(12);
    EXPECT_EQ(app->at(), Screen::settings);  // over the pause
    EXPECT_EQ(text.benchmark.substr(0, 16), "BENCHMARK MEDIUM");
    frame(2);
    const Rect said = app->sheet(Sheet::screen).find("soak")->on_screen();
    EXPECT_TRUE(app->sheet(Sheet::screen).find("settings_scroll")->on_screen().meets(said));
    app->back();
    frame(2);
    EXPECT_EQ(app->at(), Screen::pause);

    app->world->sim.speed = 8;
    app->benchmark();  // in the same run, and left before its end
    frame(60);
    EXPECT_EQ(app->world->sim.speed, 1);
    EXPECT_EQ(app->at(), Screen::play);
    escape();
    EXPECT_EQ(app->at(), Screen::pause);
    EXPECT_FALSE(app->world->benchmark.t);
    EXPECT_NE(engine->frame.cap, Frame::Cap::none);
}

// It goes on while the ships of the exercise come and go, and ends with the bridge.
TEST_F(ShellApp, HeatTestOutlastsTheExercise)
{
    app->settings.soak = "{}";
    app->heat_test(0.1);
    while (!app->idle()) frame();
    frame(60);
    ASSERT_TRUE(app->graphics.heat.on);
    run(60);
    app->world->sim.collided({});
    frame(10);
    EXPECT_TRUE(app->graphics.heat.on);
    EXPECT_LT(app->world->sim.time(), 10);
    EXPECT_EQ(app->at(), Screen::play);
    frame(200);
    EXPECT_FALSE(app->graphics.heat.on);
    EXPECT_NE(app->settings.soak.find("\"complete\":true"), std::string::npos) << app->settings.soak;

    app->heat_test(20);
    while (!app->idle()) frame();
    frame(60);
    menu();
    EXPECT_NE(app->settings.soak.find("\"complete\":false"), std::string::npos) << app->settings.soak;
}
