#include "engine/ui/ui.h"
#include "scenes/instruments/ui_helm.h"
#include "scenes/instruments/writing.h"
#include <gtest/gtest.h>

using Kind = Event::Kind;

namespace {

struct Helm : testing::Test {
    Ui ui;
    HelmControl& helm = ui.layer(0).make<HelmControl>();
    Readings ship;
    std::vector<double> rudders, courses;
    std::vector<HelmMode> modes;
    Connection a = helm.rudder_ordered.connect([this](double v) { rudders.push_back(v); });
    Connection b = helm.course_set.connect([this](double v) { courses.push_back(v); });
    Connection c = helm.mode_changed.connect([this](HelmMode m) { modes.push_back(m); });
    static constexpr dvec2 MIDDLE{200, 100};
    static constexpr double R = 97;

    Helm()
    {
        ui.resize({400, 200}, 1);
        helm.place({0, 0, 400, 200});
        ui.layout();
    }
    void steer(HelmMode m, double course = 0, double hdg = 0)
    {
        ship.helm = m, ship.course = course, ship.hdg = hdg;
        helm.show(ship);
    }
    void hand(Kind k, dvec2 at) { ui.event({.kind = k, .pointer = 1, .at = at}); }
    void at(Kind k, double angle, double r = 0.45) { hand(k, MIDDLE + Dial::dirv(angle) * (r * R)); }
    void turn(double from, double to, double step = 4)
    {
        for (double now = from; std::abs(now - to) > 1e-9; now += std::clamp(to - now, -step, step))
            at(Kind::drag, now);
        at(Kind::drag, to);
    }
    void tap(dvec2 p) { hand(Kind::press, p), hand(Kind::release, p); }
};

}

TEST_F(Helm, TheWheelSnapsToTheUsualOrders)
{
    steer(HelmMode::hand);
    struct Case {
        double turned;        // degrees of wheel
        double held, let_go;  // rudder
    };
    for (auto [turned, held, let_go] :
        {Case{14, 5, 5}, {21.9, 7, 7}, {25.5, 8, 10}, {300, 35, 35}, {-14, -5, -5}}) {
        ship.rudder_ordered = 0, helm.show(ship), rudders.clear();
        at(Kind::press, 0), turn(0, turned);
        EXPECT_EQ(rudders.back(), held) << turned;
        at(Kind::release, turned);
        EXPECT_EQ(rudders.back(), let_go) << turned;
        ship.rudder_ordered = let_go, helm.show(ship);
    }
}

// A thumb that slips across the hub must not throw the rudder over.
TEST_F(Helm, AcrossTheHubNothingTurns)
{
    steer(HelmMode::hand);
    at(Kind::press, 90, 0.4);
    for (double x = 0.4; x > -0.41; x -= 0.05) hand(Kind::drag, MIDDLE + dvec2(x * R, 1));
    for (double r : rudders) EXPECT_LE(std::abs(r), 5);
}

TEST_F(Helm, TheRudderScaleTakesATap)
{
    steer(HelmMode::hand);
    for (auto [angle, rudder] : {std::pair{150., 10.}, {210., -20.}, {250., -35.}, {255., -35.}}) {
        rudders.clear();
        ship.rudder_ordered = 1, helm.show(ship);
        at(Kind::press, angle, 0.85), at(Kind::release, angle, 0.85);
        ASSERT_FALSE(rudders.empty()) << angle;
        EXPECT_EQ(rudders.front(), rudder) << angle;
    }
    rudders.clear();
    for (double angle : {100., 262.}) at(Kind::press, angle, 0.85), at(Kind::release, angle, 0.85);
    EXPECT_TRUE(rudders.empty()) << "beside the scale";
}

TEST_F(Helm, TheKnobSetsTheCourse)
{
    steer(HelmMode::autopilot, 359);
    at(Kind::press, 0), turn(0, 14);
    EXPECT_TRUE(courses.empty());
    turn(14, 16), at(Kind::release, 16);
    EXPECT_EQ(courses, std::vector{0.});

    courses.clear();
    steer(HelmMode::autopilot, 0);
    tap(MIDDLE - dvec2(20, 0)), tap(MIDDLE + dvec2(20, 0));
    EXPECT_EQ(courses, (std::vector{359., 0.}));
}

// However many pictures a second the PC draws.
TEST_F(Helm, AStepOfTheKnobSpunFastIsWorthTen)
{
    constexpr double ROUND = 0.8, HAND = 1 / 60.;  // s; between two places of the hand
    for (double rate : {7, 30, 144}) {
        steer(HelmMode::autopilot, 0);
        at(Kind::press, 0);
        double moved = HAND;
        for (double t = 1 / rate; t < ROUND; t += 1 / rate) {
            for (; moved <= t; moved += HAND) at(Kind::drag, 360 * moved / ROUND);
            helm.tick(1 / rate);
        }
        at(Kind::release, 0);
        EXPECT_NEAR(courses.back(), 200, 40) << rate;
    }
}

// Beside its middle a few millimetres are a step of the knob, too.
TEST_F(Helm, AThumbThatRollsStillTaps)
{
    const dvec2 button{40, 170}, plus = MIDDLE + dvec2(16, 9);
    for (dvec2 roll : {dvec2(0, -8), {0, 8}, {6, 6}, {-6, 0}}) {
        steer(HelmMode::autopilot, 100, 123);
        courses.clear();
        hand(Kind::press, plus), hand(Kind::drag, plus + roll / 2.), hand(Kind::drag, plus + roll),
            hand(Kind::release, plus + roll);
        EXPECT_EQ(courses, std::vector{101.}) << roll.x << ' ' << roll.y;
        hand(Kind::press, button), hand(Kind::drag, button + 2. * roll),
            hand(Kind::release, button + 2. * roll);
        EXPECT_EQ(courses.back(), 123) << roll.x << ' ' << roll.y;
    }
}

TEST_F(Helm, ButtonAndSwitch)
{
    steer(HelmMode::autopilot, 90, 123.5);
    const dvec2 button{40, 170}, selector{40, 50};
    tap(button);
    EXPECT_EQ(courses, std::vector{124.});
    hand(Kind::press, selector), hand(Kind::release, button);
    EXPECT_TRUE(modes.empty()) << "let go elsewhere";
    tap(selector);
    EXPECT_EQ(modes, std::vector{HelmMode::hand});
    steer(HelmMode::hand);
    tap(button);
    EXPECT_TRUE(rudders.empty()) << "she is midships already";
}

TEST(Writing, OneWayToWriteFigures)
{
    for (auto [v, text] : {std::pair{0.4, "0°"}, {0.5, "S 1°"}, {-12.6, "P 13°"}})
        EXPECT_EQ(Writing::sided(v), text);
    for (auto [v, text] : {std::pair{-0.49, "0"}, {12.5, "S 13"}}) EXPECT_EQ(Writing::turning(v), text);
    for (auto [v, text] : {std::pair{-0.4, "0"}, {67.2, "+67"}, {-51., "-51"}})
        EXPECT_EQ(Writing::with_sign(v), text);
}
