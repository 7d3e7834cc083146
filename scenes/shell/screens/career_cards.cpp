#include "base/text.h"
#include "scenes/kit/shell_ui.h"
#include "scenes/shell/boards/tutorial.h"
#include "scenes/shell/pictures/career_icon.h"
#include "scenes/shell/screens/cards.h"
#include <fmt/format.h>

using namespace ShellUI;

std::unique_ptr<Control> progress_bar(double share, double height)
{
    auto bar = std::make_unique<Drawing>(
        [share = std::clamp(share, 0., 1.)](Canvas& c) {
            const double w = c.size().x, h = c.size().y;
            c.box({0, 0, w, h}, box(DIM.at(0.22f), CLEAR, 2, 0));
            if (share > 0) c.box({0, 0, std::max(share * w, h), h}, box(GOLD, CLEAR, 2, 0));
        },
        dvec2(px(100), px(height)));
    bar->name = "progress", bar->fill_y = Fill::middle;
    return bar;
}

namespace {

std::unique_ptr<Control> card(
    const char* name, std::unique_ptr<Control> content, double width, std::string tip, Action action)
{
    auto face = std::make_unique<Panel>(box(NAVY_DEEP.at(0.86), DIM.at(0.3), 8), px(7));
    face->least.x = px(width);
    face->add(std::move(content));
    auto whole = key_over(std::move(face), std::move(action));
    whole->name = name;
    whole->find("tap")->tip = std::move(tip);
    return whole;
}

std::unique_ptr<Control> rank_card(Desk& desk, const Career& career)
{
    auto row = hbox(7);
    row->make<ShoulderBoard>(career.rank(), dvec2(15, 34)).fill_y = Fill::middle;
    auto& column = row->add(vbox(3));
    column.share_x = 1, column.fill_y = Fill::middle;
    auto& top = column.add(hbox(6));
    top.add(dlabel("CAREER", 9, GOLD, 680, 1.2)).share_x = 1;
    top.add(label(fmt::format("{} PTS", career.points), 8, DIM, 0.4, 0.3));
    column.add(label(upper(career.rank_text()), 11.5, INK, 0.4, 0.4)).name = "rank_name";
    column.add(progress_bar(career.progress().share, 4));
    return card("card_career", std::move(row), 133, career.next_text(),
        [&desk] { desk.navigator.go({.screen = Screen::career}); });
}

std::unique_ptr<Control> daily_card(Desk& desk, const Career& career)
{
    const ScenarioRecord& day = desk.exercises.at(Exercises::DAILY_IDX);
    const std::string date = Calendar::key_of(desk.exercises.today());
    const int streak = career.streak(date);

    auto column = vbox(2);
    auto& head = column->add(hbox(6));
    head.add(dlabel("DAILY CHALLENGE", 9, GOLD_LIGHT, 680, 1.2)).share_x = 1;
    head.add(label(streak ? fmt::format("STREAK {}", streak) : Calendar::pretty(desk.exercises.today()), 8,
                 streak ? GOOD : DIM, 0.4, 0.3))
        .name
        = "daily_streak";
    auto line = [&](std::string text, double size, Color color) -> Control& {
        auto& l = column->add(label(std::move(text), size, color));
        l.shortened = true, l.least.x = px(195);
        l.text_size = shrunk(l.font, l.text, l.text_size, px(195), px(8));
        return l;
    };
    const std::string what = day.daily ? day.daily->line : day.title;
    line(what, 9.5, INK).name = "daily_line";
    if (const auto best = career.best(date); !best)
        line("Start today’s exercise", 9, TEAL);
    else if (*best >= Career::PASS)
        line(fmt::format("Today: passed, best {} ✓", *best), 9, GOOD);
    else
        line(fmt::format("Today: best {} — 60 to pass", *best), 9, DIM);
    return card("card_daily", std::move(column), 218, what, [&desk] {
        desk.navigator.go(
            {.screen = Screen::briefing, .exercise = Exercises::DAILY_IDX, .mode = Mode::daily});
    });
}

}

std::unique_ptr<Row> career_cards(Desk& desk)
{
    const Career career = desk.career.read();
    auto row = hbox(7);
    row->name = "career_cards";
    row->add(rank_card(desk, career));
    row->add(daily_card(desk, career));
    auto& watch = row->make<ShellMenuRow>(
        "wheel", "FIRST WATCH", "60 s tutorial", false, [&desk] { begin_tutorial(desk); });
    watch.name = "card_tutorial", watch.least = {px(159), px(42)}, watch.fill_y = Fill::begin;
    return row;
}
