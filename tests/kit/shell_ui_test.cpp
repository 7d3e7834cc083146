#include "engine/ui/ui.h"
#include "scenes/kit/icons.h"
#include "scenes/kit/shell_ui.h"
#include <glm/geometric.hpp>
#include <gtest/gtest.h>

using namespace ShellUI;

namespace {

struct Heard : Feedback {
    std::string log;
    void haptic(int ms) override { log += std::to_string(ms) + " "; }
    void play(std::string_view sound) override { log += std::string(sound) + " "; }
};

struct Kit : testing::Test {
    Ui ui;
    Control& root = ui.layer(20);
    Heard heard;

    Kit()
    {
        feedback = &heard;
        s = 1;
        ui.resize({880, 420}, 1);
    }
    ~Kit() { feedback = &silent, s = 1, instant = false; }
    void frame(double dt = 0.1) { ui.tick(dt), ui.layout(), ui.compose(); }
    void tap(const Control& c, dvec2 share = {0.5, 0.5})
    {
        const Rect r = c.on_screen();
        const dvec2 at = r.at() + r.size() * share;
        ui.event({.kind = Event::Kind::press, .at = at});
        ui.event({.kind = Event::Kind::release, .at = at});
    }
};

}

TEST_F(Kit, ScaleFollowsTheView)
{
    const std::pair<dvec2, double> cases[]
        = {{{880, 420}, 1}, {{1920, 1080}, 1.7}, {{800, 400}, 0.9091}, {{640, 300}, 0.85}, {{900, 420}, 1}};
    for (auto [view, scale] : cases) {
        fit(view);
        EXPECT_NEAR(s, scale, 1e-4);
    }
    s = 1.25;
    EXPECT_EQ(px(13), 16);
    s = 1;
    EXPECT_EQ(pxi(0.3), 0);
    EXPECT_EQ(box(NAVY, GOLD, 10, 0.3).width, 1);
    EXPECT_EQ(box(NAVY, GOLD, 10, 0).width, 0);
}

TEST(ShellUI, ThumbsKeepTheirRoomOnPhones)
{
    const Rect all{0, 0, 2250, 1050}, notched{90, 0, 2160, 1008};
    EXPECT_EQ(safe_insets({900, 420}, {2250, 1050}, all, false), Sides{});
    EXPECT_EQ(safe_insets({900, 420}, {2250, 1050}, all, true), (Sides{14, 0, 14, 6}));
    EXPECT_EQ(safe_insets({900, 420}, {2250, 1050}, notched, true), (Sides{36, 0, 14, 16.8}));
    EXPECT_EQ(safe_insets({900, 420}, {0, 0}, {}, false), Sides{});
}

TEST_F(Kit, ButtonsAnswerThenAct)
{
    auto& column = root.add(vbox());
    auto& go = column.add(button(
        "START", [&] { heard.log += "started "; }, Kind::primary));
    auto& other = column.add(button("MORE", {}));
    frame();
    EXPECT_EQ(go.size(), dvec2(120, 40));
    tap(go), tap(other);
    EXPECT_EQ(heard.log, "18 confirm started 10 tap ");
}

TEST_F(Kit, OneSegmentIsAlwaysOn)
{
    std::vector<int> chosen;
    auto& row = root.add(
        segmented<int>({{1, "ONE"}, {2, "TWO"}, {3, "THREE"}}, 2, [&](int v) { chosen.push_back(v); }));
    auto on = [&] {
        int value = 0;
        for (auto& [v, b] : row.buttons) value = value * 10 + (b->selected ? v : 0);
        return value;
    };
    frame();
    EXPECT_EQ(on(), 20);
    tap(*row.buttons[1].second);  // again
    EXPECT_EQ(on(), 20);
    tap(*row.buttons[2].second);
    EXPECT_EQ(on(), 3);
    row.select(1);
    EXPECT_EQ(on(), 100);
    EXPECT_EQ(chosen, (std::vector{2, 3}));
}

TEST_F(Kit, SlidersMoveInSteps)
{
    std::vector<double> values;
    auto& bar = root.add(slider(0.5, [&](double v) { values.push_back(v); }));
    frame();
    EXPECT_EQ(bar.size(), dvec2(170, 34));
    tap(bar, {(11 + 0.56 * 148) / 170, 0.5});
    tap(bar, {(11 + 0.54 * 148) / 170, 0.5});  // the same step
    tap(bar, {0.99, 0.5});
    ASSERT_EQ(values.size(), 2u);
    EXPECT_NEAR(values[0], 0.55, 1e-9);
    EXPECT_EQ(values[1], 1);
}

TEST_F(Kit, FadesEndWhereTheyShould)
{
    Control& card = root.add(panel());
    frame();
    fade_in(card);
    EXPECT_EQ(card.tint.a, 0);
    EXPECT_EQ(card.shift.y, 14);
    for (int i = 0; i < 4; ++i) frame();
    EXPECT_EQ(card.tint.a, 1);
    EXPECT_EQ(card.shift.y, 0);

    Handle<Control> held = &card;
    fade_out_free(held);
    EXPECT_TRUE(held->input_off);
    for (int i = 0; i < 3; ++i) frame();
    EXPECT_FALSE(held);
    fade_out_free(held);  // long gone

    instant = true;
    held = &root.add(panel());
    frame();
    fade_in(*held);
    EXPECT_EQ(held->tint.a, 1);
    fade_out_free(held);
    EXPECT_TRUE(root.children().empty());
}

TEST(ShellUI, ShipsPointWhereTheyHead)
{
    const auto north = ship_shape({0, 0}, 0, 10);
    const dvec2 wanted[] = {{0, -10}, {3.8, -3}, {3.8, 10}, {-3.8, 10}, {-3.8, -3}};
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(glm::distance(north[i], wanted[i]), 0, 1e-9);
    EXPECT_NEAR(glm::distance(ship_shape({0, 0}, 90, 10)[0], dvec2(10, 0)), 0, 1e-9);
}

TEST(ShellUI, IconsStayWithinTheirSize)
{
    for (std::string_view id : {"scenario", "sail", "trials", "mission", "radar", "settings", "about",
             "wheel", "sound_on", "sound_off"}) {
        Canvas c;
        c.begin({40, 40});
        draw_icon(c, id, {20, 20}, 19, WHITE);
        EXPECT_FALSE(c.vertices.empty()) << id;
        for (auto& v : c.vertices) EXPECT_TRUE(v.x > -1 && v.y > -1 && v.x < 41 && v.y < 41) << id;
    }
    Canvas c;
    c.begin({40, 40});
    draw_icon(c, "no such icon", {20, 20}, 19, WHITE);
    EXPECT_TRUE(c.vertices.empty());
}
