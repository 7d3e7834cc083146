#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include <fmt/format.h>

using namespace ShellUI;

static std::string best_line(const DebriefRecord& r)
{
    if (r.score_lost) return "This score could not be written. Check free space.";
    if (r.new_best) return "NEW BEST";
    return r.best ? fmt::format("BEST {}", std::max(*r.best, r.score)) : "";
}

std::unique_ptr<Control> debrief(Desk& desk, const Where&)
{
    const DebriefRecord& r = desk.debrief;
    auto screen = root();
    auto& column = fill(*screen);
    column.add(label("DEBRIEF  ·  " + r.title, 17, GOLD_LIGHT, 1, 0.6));
    if (r.scored) column.add(label(fmt::format("{}  {}", r.score, GRADE(r.grade)), 22, INK));
    column.add(label(best_line(r), 11, DIM));
    column.add(wrap_label(r.note, 13, INK));
    auto& list = column.add(scroll()).add(vbox(6));
    for (const DebriefItem& item : r.report->items) {
        list.add(wrap_label(fmt::format("{}  ·  {}  ·  {}", item.rule, item.tag, item.text), 12, INK));
        if (!item.should.empty()) list.add(wrap_label(item.should, 12, GOLD_LIGHT));
    }
    auto& keys = column.add(hbox(10));
    keys.add(button(
        "RESTART", [&desk] { desk.navigator.restart(); }, Kind::primary));
    keys.add(button("MAIN MENU", [&desk] { desk.navigator.leave_debrief(Screen::menu); }));
    return screen;
}
