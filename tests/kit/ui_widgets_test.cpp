#include "engine/ui/ui.h"
#include "scenes/kit/ui_widgets.h"
#include <gtest/gtest.h>

namespace {

using Kind = Event::Kind;

struct Knob : UIWidgets {
    std::string log;
    bool was_moved = false;
    void press(dvec2) override { log += "press "; }
    void drag(dvec2) override { log += "drag "; }
    void release(dvec2) override { log += "release ", was_moved = moved; }
};

struct Hud : testing::Test {
    Ui ui;
    Knob& knob = ui.layer(0).make<Knob>();

    Hud()
    {
        ui.resize({200, 200}, 1);
        knob.place({0, 0, 100, 100});
        ui.layout();
    }
    void hand(Kind kind, int pointer, dvec2 at) { ui.event({.kind = kind, .pointer = pointer, .at = at}); }
};

}

TEST_F(Hud, OneFingerAtATime)
{
    hand(Kind::press, 1, {50, 50});
    hand(Kind::press, 2, {60, 50});
    hand(Kind::drag, 2, {90, 50});
    hand(Kind::release, 2, {90, 50});
    hand(Kind::release, 1, {50, 50});
    EXPECT_EQ(knob.log, "press release ");
    EXPECT_FALSE(knob.was_moved);
}

TEST_F(Hud, ATapMayTremble)
{
    for (auto [far, moved] : {std::pair{6., false}, {6.1, true}}) {
        hand(Kind::press, 0, {50, 50}), hand(Kind::drag, 0, {50 + far, 50}), hand(Kind::drag, 0, {50, 50});
        hand(Kind::release, 0, {50, 50});
        EXPECT_EQ(knob.was_moved, moved);
    }
}

TEST_F(Hud, AHiddenWidgetReleasesNothing)
{
    hand(Kind::press, 1, {50, 50});
    knob.visible = false;
    ui.tick(0.1);
    knob.visible = true;
    hand(Kind::release, 1, {50, 50});
    hand(Kind::press, 1, {50, 50});
    cancel_panel(ui.layer(0));
    hand(Kind::release, 1, {50, 50});
    EXPECT_EQ(knob.log, "press press ");
}

TEST(Dial, TonesKeepTheBridgeDark)
{
    struct Case {
        TimeOfDay mode;
        Color from, to;
    };
    for (auto [mode, from, to] :
        {Case{TimeOfDay::day, WHITE, WHITE}, {TimeOfDay::dusk, WHITE, {0.8f, 0.78f, 0.76f}},
            {TimeOfDay::night, WHITE, {0.872f, 0.06f, 0.03f}},
            {TimeOfDay::night, BLACK.at(0.4), {0.012f, 0, 0, 0.4f}}}) {
        const Color c = Dial::tone(from, mode);
        EXPECT_NEAR(c.r, to.r, 1e-5);
        EXPECT_NEAR(c.g, to.g, 1e-5);
        EXPECT_NEAR(c.b, to.b, 1e-5);
        EXPECT_EQ(c.a, to.a);
    }
    for (double a : {-135., 0., 90.}) EXPECT_NEAR(Dial::clock_of(Dial::dirv(a)), a, 1e-9);
}

TEST(ScreenTap, TellsTapsFromDrags)
{
    struct Case {
        dvec2 to;
        int mode;
        bool tap;
    };
    for (auto [to, mode, tap] :
        {Case{{60, 50}, 0, true}, {{60.1, 50}, 0, false}, {{50, 50}, 1, false}, {{50, 44}, 0, true}}) {
        ScreenTap t;
        EXPECT_FALSE(t.completed({.kind = Kind::press, .pointer = 3, .at = {50, 50}}, {100, 100}, 0));
        EXPECT_FALSE(t.completed({.kind = Kind::release, .pointer = 4, .at = {50, 50}}, {100, 100}, 0));
        EXPECT_EQ(t.completed({.kind = Kind::release, .pointer = 3, .at = to}, {100, 100}, mode), tap);
    }
    ScreenTap outside;
    outside.completed({.kind = Kind::press, .at = {95, 50}}, {100, 100}, 0);
    EXPECT_FALSE(outside.completed({.kind = Kind::release, .at = {102, 50}}, {100, 100}, 0));
}
