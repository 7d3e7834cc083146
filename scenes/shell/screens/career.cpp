#include "base/phrase.h"
#include "base/text.h"
#include "scenes/shell/pictures/career_icon.h"
#include "scenes/shell/screens/cards.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include <fmt/format.h>

using namespace ShellUI;

namespace {

void ranks(Column& to, const Career& career)
{
    const int held = career.rank();
    auto& head = to.add(hbox(12));
    head.make<ShoulderBoard>(held, dvec2(30, 70)).name = "board";
    auto& names = head.add(vbox(2));
    names.fill_y = Fill::middle;
    names.add(dlabel("RANK", 9, GOLD, 680, 1.6));
    names.add(label(upper(career.rank_text()), 15, INK, 0.8, 0.5)).name = "rank";
    names.add(label(plural(career.points, "career point"), 10, GOLD_LIGHT));

    const Career::Progress p = career.progress();
    to.add(progress_bar(p.share, 6));
    const std::string within = p.span ? fmt::format("  ({} / {})", p.earned, p.span) : "";
    to.add(wrap_label(career.next_text() + within, 9.5, DIM, 220)).name = "next_rank";
    to.add(rule());
    for (int i = 0; i < int(RANKS.size()); ++i) {
        const bool reached = i <= held;
        auto& row = to.add(hbox(9));
        row.make<ShoulderBoard>(i, dvec2(9, 20));
        row.add(label(std::string(RANKS[size_t(i)].title), 10, reached ? INK : FAINT)).share_x = 1;
        row.add(label(std::to_string(RANKS[size_t(i)].from), 9, reached ? GOLD : FAINT));
    }
}

// In the file a trial stands by its kind.
std::string readable(const std::string& award)
{
    constexpr std::string_view TRIAL = "Trial: ";
    const auto kind = award.starts_with(TRIAL) ? TRIAL_KIND.find(award.substr(TRIAL.size())) : std::nullopt;
    return kind ? std::string(TRIAL) + lower(TRIAL_TITLE(*kind)) : award;
}

void days(Column& to, const Career& career, const std::string& today)
{
    to.add(rule());
    to.add(label(fmt::format("DAILY STREAK  {}   ·   BEST {}", career.streak(today), career.best_streak()), 9,
        GOLD_LIGHT, 0.6, 0.4));
    to.add(wrap_label("Points: a passed run (60 or more) earns its level × score; each repeat of the same "
                      "exercise earns less, the fifth and later nothing. Daily challenge: once a day.",
        8.5, FAINT, 220));
    if (career.history.empty()) return;
    to.add(label("RECENT", 9, GOLD, 1.2, 0.4));
    const size_t n = career.history.size();
    for (size_t i = n - std::min<size_t>(n, 4); i < n; ++i) {
        const Career::Award& a = career.history[i];
        to.add(wrap_label(fmt::format("+{}  {}", a.pts, readable(a.label)), 9, DIM, 220));
    }
}

void medal(Grid& to, const Achievement& a, const Career& career)
{
    const auto earned
        = std::ranges::find(career.ach, a.id, [](auto& e) { return std::string_view(e.first); });
    const bool has = earned != career.ach.end();
    auto& cell = to.add(hbox(8));
    cell.name = fmt::format("ach_{}", a.id), cell.share_x = 1;
    cell.make<Medal>(a.emblem, has, 30).fill_y = Fill::begin;
    auto& text = cell.add(vbox(1));
    text.share_x = 1;
    text.add(label(std::string(a.title) + (has ? "  ✓" : ""), 10, has ? INK : DIM, 0.2, 0.3));
    text.add(wrap_label(std::string(a.text) + (has ? "  " + earned->second : ""), 8, has ? DIM : FAINT, 150));
}

}

std::unique_ptr<Control> career(Desk& desk, const Where&)
{
    const Career c = desk.career.read();
    auto screen = root();
    auto& frame = fill(*screen);
    frame.add(header(
        "CAREER", [&desk] { desk.navigator.back(); }, label("Kept on this device only", 9, FAINT)));
    auto& sides = frame.add(hbox(12));
    sides.share_y = 1;

    auto& left = sides.add(panel(0.9, 12));
    left.least.x = px(264);
    auto& column = left.add(scroll()).add(margin(0, 0, 10, 0)).add(vbox(6));
    ranks(column, c);
    days(column, c, Calendar::key_of(desk.exercises.today()));

    auto& right = sides.add(panel(0.9, 12));
    right.share_x = 1;
    auto& list = right.add(vbox(8));
    list.add(label(
        fmt::format("ACHIEVEMENTS  ·  {} OF {}", c.ach.size(), achievements().size()), 10, GOLD, 1.2, 0.4));
    auto& area = list.add(scroll());
    area.share_y = 1;
    auto& grid = area.add(margin(0, 0, 10, 0)).make<Grid>(2, dvec2(px(10), px(8)));
    grid.name = "achievements";
    for (auto& a : achievements()) medal(grid, a, c);
    return screen;
}
