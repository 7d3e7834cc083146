#include "scenes/kit/shell_ui.h"
#include "scenes/shell/screens/cards.h"
#include <fmt/format.h>

using namespace ShellUI;

std::unique_ptr<Control> daily_card(Desk& desk)
{
    constexpr double WIDE = 224;
    const ScenarioRecord& day = desk.exercises.at(Exercises::DAILY_IDX);
    const std::string date = Calendar::key_of(desk.exercises.today());
    const int streak = desk.daily.streak(date);

    auto face = std::make_unique<Panel>(box(NAVY_DEEP.at(0.86), DIM.at(0.3), 8), px(8));
    face->least.x = px(WIDE);
    auto& column = face->add(vbox(2));
    auto& head = column.add(hbox(6));
    head.add(dlabel("DAILY CHALLENGE", 9, GOLD_LIGHT, 680, 1.2)).share_x = 1;
    head.add(label(streak ? fmt::format("STREAK {}", streak) : Calendar::pretty(desk.exercises.today()), 8,
        streak ? GOOD : DIM, 0.4, 0.3));
    auto line = [&](std::string text, double size, Color color) {
        auto& l = column.add(label(std::move(text), size, color));
        l.shortened = true, l.least.x = px(WIDE - 16);
    };
    line(day.daily ? day.daily->line : day.title, 9.5, INK);
    if (const auto best = desk.daily.best(date); !best)
        line("Start today’s exercise", 9, TEAL);
    else if (*best >= DailyScores::PASS)
        line(fmt::format("Today: passed, best {} ✓", *best), 9, GOOD);
    else
        line(fmt::format("Today: best {} — 60 to pass", *best), 9, DIM);

    auto card = key_over(std::move(face), [&desk] {
        desk.navigator.go(
            {.screen = Screen::briefing, .exercise = Exercises::DAILY_IDX, .mode = Mode::daily});
    });
    card->name = "card_daily";
    return card;
}
