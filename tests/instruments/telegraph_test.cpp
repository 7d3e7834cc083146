/*
 * Presses, drags and releases a telegraph dial inside a Ui and checks the orders and answers it
 * signals. The fixture plays both the hand and the ship: an order is written back into the
 * readings, and wait() shows these readings to the dial and ticks it, by turns. Positions are
 * counted in rows of the dial, of which 2, 3 and 5 stand for HALF, SLOW and STOP. The last test
 * needs no dial and checks the engine's status text.
 */
#include "engine/ui/ui.h"
#include "scenes/instruments/ui_telegraph.h"
#include <gtest/gtest.h>

using Kind = Event::Kind;

namespace {

struct Lever : testing::Test {
    Ui ui;
    TelegraphDial& dial = ui.layer(0).make<TelegraphDial>();
    Readings ship;
    std::vector<Telegraph> ordered, answered;
    // The order goes back into the readings; otherwise the next show() would hand the dial the old
    // telegraph, as if another had been ordered elsewhere.
    Connection a
        = dial.order_changed.connect([this](Telegraph t) { ordered.push_back(t), ship.telegraph = t; });
    Connection b = dial.acknowledged.connect([this](Telegraph t) { answered.push_back(t); });

    Lever()
    {
        ui.resize({800, 600}, 1);
        dial.place({400, 100, 184, 348});
        ui.layout();
        ship.telegraph = Telegraph::STOP, ship.rpm_full = 105;
        dial.reset(Telegraph::STOP), dial.show(ship);
    }
    // Centre of row r, each 0.075 × 348 = 26.1 px high: row(5) lies at y = 100 + 348 × 0.5895 ≈
    // 305.
    dvec2 row(double r) const { return {400 + 0.66 * 184, 100 + 348 * (0.177 + (r + 0.5) * 0.075)}; }
    void hand(Kind k, dvec2 at) { ui.event({.kind = k, .pointer = 1, .at = at}); }
    void wait(double s)
    {
        for (double t = 0; t < s; t += 0.05) dial.show(ship), dial.tick(0.05);
    }
};

}

TEST_F(Lever, AnOrderIsAnsweredAfterAWhile)
{
    hand(Kind::press, row(2)), hand(Kind::release, row(2));
    EXPECT_EQ(ordered, std::vector{Telegraph::HALF});
    wait(1.9);
    EXPECT_FALSE(dial.is_answered());
    hand(Kind::press, row(3)),
        hand(Kind::release, row(3));  // the delay starts anew, and only this one is answered
    wait(1.9);
    EXPECT_TRUE(answered.empty());
    wait(3);
    EXPECT_EQ(answered, std::vector{Telegraph::SLOW});
}

TEST_F(Lever, LetGoBesideTheDialItOrdersNothing)
{
    // From row(5), at about (521, 305), these end below, left of, right of and above the dial,
    // which covers 400 to 584 by 100 to 448.
    for (dvec2 away : {dvec2(0, 400), dvec2(-210, 0), dvec2(200, 0), dvec2(0, -450)}) {
        hand(Kind::press, row(5)), hand(Kind::drag, row(1)), hand(Kind::release, row(5) + away);
        EXPECT_TRUE(ordered.empty()) << away.x << " " << away.y;
    }
}

TEST_F(Lever, TheHandThatHoldsThePhoneOrdersNothing)
{
    // x = 521.4 + 55.2 = 576.6, still on the dial but less than 8 px from its right edge.
    const dvec2 rim = row(8) + dvec2(0.3 * 184, 0);
    ui.event({.kind = Kind::press, .pointer = 2, .at = rim});
    hand(Kind::press, row(2)), hand(Kind::release, row(2));
    ui.event({.kind = Kind::drag, .pointer = 2, .at = rim - dvec2(9, 0)});
    ui.event({.kind = Kind::release, .pointer = 2, .at = rim - dvec2(9, 0)});
    EXPECT_EQ(ordered, std::vector{Telegraph::HALF});
}

TEST_F(Lever, DropsIntoItsNotchesWithSomePlay)
{
    // Dragged by its plate from STOP: the next row takes over past the middle, not on it.
    for (auto [to, order] : {std::pair{5.56, Telegraph::STOP}, {5.57, Telegraph::DSLOW_AST}}) {
        dial.reset(Telegraph::STOP), ordered.clear();
        // Half way between the rows is 5.5; the change comes between 0.56 and 0.57 of a row, after
        // nearly 15 px of travel.
        hand(Kind::press, row(5)), hand(Kind::drag, row(to)), hand(Kind::release, row(to));
        EXPECT_EQ(ordered.empty() ? Telegraph::STOP : ordered.back(), order) << to;
    }
}

TEST_F(Lever, FollowsOrdersGivenElsewhereUnlessItIsHeld)
{
    hand(Kind::press, row(5));
    ship.telegraph = Telegraph::FULL;
    wait(0.5);
    hand(Kind::cancel, row(5));
    EXPECT_TRUE(ordered.empty());
    // Neither the cancelled press nor the order from elsewhere raises order_changed, yet FULL is
    // still answered.
    wait(6);
    EXPECT_EQ(answered, std::vector{Telegraph::FULL});
}

TEST_F(Lever, TheGuardedButtonComesWithTheProgramme)
{
    int cancelled = 0;
    Connection c = dial.programme_cancel.connect([&] { ++cancelled; });
    const dvec2 button{490, 82};
    hand(Kind::press, button), hand(Kind::release, button);
    EXPECT_EQ(cancelled, 0);
    ship.programme_min = 12, dial.show(ship), ui.layout();
    hand(Kind::press, button), hand(Kind::release, button);
    EXPECT_EQ(cancelled, 1);
}

TEST(EngineStatus, SaysWhatTheEngineIsAbout)
{
    Readings r;
    // Each step leaves the earlier fields set, so precedence is tested as well: reversing, then
    // stopped, programme and cancelled.
    r.rpm = 60, r.rpm_target = 67;
    EXPECT_EQ(engine_status(r), "");
    r.programme_cancelled = true;
    EXPECT_EQ(engine_status(r), "PROG CANCELLED");
    r.programme_min = 3;
    EXPECT_EQ(engine_status(r), "LOAD-UP → 67");
    r.telegraph = Telegraph::STOP, r.rpm = 0.3;
    EXPECT_EQ(engine_status(r), "STOPPED");
    r.reversing = true;
    EXPECT_EQ(engine_status(r), "REVERSING");
}
