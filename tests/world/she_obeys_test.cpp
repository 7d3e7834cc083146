#include "tests/world/bridge.h"

namespace {

struct SheObeys : AtTheHelm {
    dvec2 on(const Control& c, dvec2 share)
    {
        const Rect r = c.on_screen();
        return {r.x + share.x * r.w, r.y + share.y * r.h};
    }
    // On the wheel's rim, at a clock angle
    dvec2 rim(double angle)
    {
        const Rect r = hud.helm.on_screen();
        return r.centre() + Dial::dirv(angle) * (0.2 * r.h);
    }
    dvec2 plate(Telegraph to)
    {
        return hud.telegraph.on_screen().at() + hud.telegraph.order_point(to) * hud.telegraph.scale;
    }
    dvec2 switch_() { return on(hud.helm, {0.1, 0.25}); }
    dvec2 button() { return on(hud.helm, {0.1, 0.85}); }

    void turn_wheel(int pointer, double from, double to)
    {
        for (double a = from; a < to; a += 5) hand(Kind::drag, pointer, rim(a));
        hand(Kind::drag, pointer, rim(to));
    }
};

}

// Wheel to starboard 15, half ahead, steady her, and hold the heading: first with the mouse, then with one
// thumb on the wheel while the other moves the lever.
TEST_F(SheObeys, ByMouseAndByThumbs)
{
    for (bool thumbs : {false, true}) {
        const int one = thumbs ? 1 : 0, other = thumbs ? 2 : 0;
        const double before = sim.own().hdg;
        if (sim.own().helm_mode == HelmMode::autopilot) tap(one, switch_());
        ASSERT_EQ(sim.own().helm_mode, HelmMode::hand);

        hand(Kind::press, one, rim(-20));
        turn_wheel(one, -20, 25);
        if (!thumbs) hand(Kind::release, one, rim(25));
        EXPECT_EQ(sim.own().ordered_rudder, 15);

        const Telegraph order = thumbs ? Telegraph::SLOW : Telegraph::HALF;
        hand(Kind::press, other, plate(Telegraph::FULL));
        hand(Kind::drag, other, plate(order));
        EXPECT_NE(sim.own().telegraph, order) << "only letting go orders";
        hand(Kind::release, other, plate(order));
        EXPECT_EQ(sim.own().telegraph, order);
        if (thumbs) hand(Kind::release, one, rim(25));

        sail(110);
        EXPECT_GT(SimMath::ang_diff(before, sim.own().hdg), 15) << "she turns to starboard";

        tap(one, button());  // midships
        EXPECT_EQ(sim.own().ordered_rudder, 0);
        tap(one, switch_());
        EXPECT_EQ(sim.own().helm_mode, HelmMode::autopilot);
        sail(5);
        tap(one, button());  // hold heading
        const double held = std::round(sim.own().hdg);
        EXPECT_NEAR(sim.own().ordered_course, held, 1);
        sail(600);
        EXPECT_NEAR(SimMath::ang_diff(sim.own().ordered_course, sim.own().hdg), 0, 1);
        const dvec2 from = sim.own().pos();
        sail(60);
        const double made_good = SimMath::course_of(sim.own().pos() - from);
        EXPECT_NEAR(SimMath::ang_diff(sim.own().ordered_course, made_good), 0, 2);
        EXPECT_GT(SimMath::ang_diff(before, made_good), 15) << "the turn stands in her track";
    }
}

// Neither turns the wheel, nor lets it go.
TEST_F(SheObeys, ASecondFingerOnAHeldControlDoesNothing)
{
    tap(0, switch_());
    hand(Kind::press, 1, rim(0)), turn_wheel(1, 0, 30);
    hand(Kind::press, 2, rim(180)), hand(Kind::drag, 2, rim(270));
    hand(Kind::release, 2, rim(270));
    EXPECT_EQ(sim.own().ordered_rudder, 10);
    tap(2, button());
    EXPECT_EQ(sim.own().ordered_rudder, 10);
    turn_wheel(1, 30, 60);
    hand(Kind::release, 1, rim(60));
    EXPECT_EQ(sim.own().ordered_rudder, 20);

    hand(Kind::press, 1, plate(Telegraph::HALF));
    tap(2, plate(Telegraph::STOP));
    EXPECT_EQ(sim.own().telegraph, Telegraph::NAV);
    hand(Kind::release, 1, plate(Telegraph::HALF));
    EXPECT_EQ(sim.own().telegraph, Telegraph::HALF);
}

// What the hand holds stays under it, whatever the ship says meanwhile.
TEST_F(SheObeys, AGestureCutShortOrdersNothingMore)
{
    tap(0, switch_());
    hand(Kind::press, 1, rim(0)), turn_wheel(1, 0, 30);
    hand(Kind::press, 2, plate(Telegraph::STOP));
    input.focus(false);
    frame();
    EXPECT_EQ(sim.own().ordered_rudder, 10);
    EXPECT_EQ(sim.own().telegraph, Telegraph::NAV);
    hand(Kind::release, 1, rim(90)), hand(Kind::release, 2, plate(Telegraph::STOP));
    EXPECT_EQ(sim.own().ordered_rudder, 10);
    EXPECT_EQ(sim.own().telegraph, Telegraph::NAV);
}
