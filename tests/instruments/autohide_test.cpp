#include "engine/ui/ui.h"
#include "scenes/instruments/hud_autohide.h"
#include "scenes/instruments/ui_toolbar.h"
#include <gtest/gtest.h>

using Kind = Event::Kind;

namespace {

struct Hiding : testing::Test {
    Ui ui;
    Control& host = ui.layer(0);
    UIWidgets& dials = host.make<UIWidgets>();
    UIWidgets& helm = host.make<UIWidgets>();
    HudAutoHide hide{host};
    HudBusyState calm;

    Hiding()
    {
        ui.resize({1280, 720}, 1);
        hide.add(HudPanel::strip, dials), hide.add(HudPanel::helm, helm);
    }
    void wait(double s, HudBusyState busy)
    {
        for (double t = 0; t < s; t += 0.1) hide.step(0.1, busy), hide.apply(plan({}));
        ui.layout();
    }
};

}

TEST_F(Hiding, WhatIsNotNeededFadesWhileNothingHappens)
{
    wait(19, calm);
    EXPECT_FALSE(hide.is_hidden(HudPanel::strip));
    wait(2, calm);
    EXPECT_TRUE(hide.is_hidden(HudPanel::strip));
    EXPECT_FALSE(hide.is_hidden(HudPanel::helm)) << "never by itself";
    EXPECT_TRUE(dials.input_off);
    hide.touched();
    wait(0.2, calm);
    EXPECT_TRUE(hide.is_hidden(HudPanel::strip)) << "a finger doesn't bring it back";
    hide.wake();
    wait(0.1, calm);
    EXPECT_FALSE(hide.is_hidden(HudPanel::strip));

    HudBusyState ordered = calm;
    ordered.orders.rudder = 10;
    wait(59, ordered), wait(19, ordered);
    EXPECT_FALSE(hide.is_hidden(HudPanel::strip));
    wait(3, ordered);
    EXPECT_TRUE(hide.is_hidden(HudPanel::strip));
}

TEST_F(Hiding, TheReasonsToStay)
{
    HudBusyState turning = calm, rudder = calm, port = calm;
    turning.rot = -5.1, rudder.rudder = 5.1, port.pilotage = true;
    HudBusyState steady = calm;
    steady.rot = 5, steady.rudder = -5;
    EXPECT_EQ(HudAutoHide::manoeuvring(calm, 59.9), "order");
    EXPECT_EQ(HudAutoHide::manoeuvring(turning, 61), "turning");
    EXPECT_EQ(HudAutoHide::manoeuvring(rudder, 61), "rudder");
    EXPECT_EQ(HudAutoHide::manoeuvring(port, 61), "pilotage");
    EXPECT_EQ(HudAutoHide::manoeuvring(steady, 61), "");
}

TEST_F(Hiding, AHandleFoldsItsPanelAndBringsItBack)
{
    for (HudPanel p : {HudPanel::helm, HudPanel::strip}) {
        wait(0.1, calm);
        const std::vector<Rect> handles = hide.handles();
        ASSERT_EQ(handles.size(), 2u);
        const dvec2 at = handles[p == HudPanel::helm ? 1 : 0].centre();
        ui.event({.kind = Kind::press, .at = at}), ui.event({.kind = Kind::release, .at = at});
        wait(0.5, calm);
        EXPECT_TRUE(hide.is_folded(p));
        EXPECT_GE((p == HudPanel::helm ? helm : dials).shift.y, 100) << "out of the screen";
        const dvec2 now = hide.handles()[p == HudPanel::helm ? 1 : 0].centre();
        ui.event({.kind = Kind::press, .at = now}), ui.event({.kind = Kind::release, .at = now});
        wait(0.1, calm);
        EXPECT_FALSE(hide.is_folded(p));
    }
}

TEST(Toolbar, SlidesAwayAndLeavesATab)
{
    Ui ui;
    ui.resize({700, 300}, 1);
    auto& bar = ui.layer(0).make<PremiumToolbar>();
    bar.place({0, 0, 650, 46});
    ui.layout();
    std::vector<ToolKey> pressed;
    Connection c = bar.action.connect([&](ToolKey k) { pressed.push_back(k); });
    auto hand = [&](Kind k, dvec2 at) { ui.event({.kind = k, .at = at}); };
    auto tap = [&](dvec2 at) { hand(Kind::press, at), hand(Kind::release, at); };
    auto wait = [&](double s) {
        for (double t = 0; t < s; t += 0.05) bar.tick(0.05);
    };

    const dvec2 radar = bar.key_rect(ToolKey::radar).centre(), ecdis = bar.key_rect(ToolKey::ecdis).centre();
    tap(radar);
    hand(Kind::press, radar), hand(Kind::release, ecdis);
    hand(Kind::press, radar), hand(Kind::drag, radar + dvec2(7, 0)), hand(Kind::drag, radar),
        hand(Kind::release, radar);
    EXPECT_EQ(pressed, std::vector{ToolKey::radar}) << "only a tap counts";

    tap({20, 30});  // HIDE
    wait(0.3);
    EXPECT_TRUE(bar.is_hidden());
    EXPECT_EQ(ui.at(radar), nullptr) << "what lies below gets the hand";
    tap({325, 10});
    wait(0.3);
    EXPECT_FALSE(bar.is_hidden());

    bar.auto_hide_sec = 20;
    hand(Kind::press, radar), wait(30);
    EXPECT_FALSE(bar.is_hidden()) << "a finger lies on it";
    hand(Kind::release, radar), wait(21);
    EXPECT_TRUE(bar.is_hidden());
}
