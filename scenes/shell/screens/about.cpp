#include "scenes/shell/brand.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include "scenes/shell/shell_data.h"

using namespace ShellUI;
using namespace ShellData;

namespace {

void studio(Column& column)
{
    auto centred = [&](std::unique_ptr<Control> c) { column.add(std::move(c)).fill_x = Fill::middle; };
    auto mark = std::make_unique<ImageBox>(Brand::logo());
    mark->least = {px(88), px(88)};
    centred(std::move(mark));
    auto word = label("TARNE", 26, GOLD_LIGHT);
    word->font = display(700, 4.5, Typeface::cinzel);
    centred(std::move(word));
    centred(label("VARIVAZOD", 10, INK, 4, 0.4));
    centred(label(TAGLINE, 9, DIM, 1.4));
    centred(label(std::string("Version ") + VERSION, 10, DIM));
    auto line = rule();
    line->least.x = px(190);
    centred(std::move(line));
    centred(label(GLORY, 9, GOLD, 2, 0.4));
    for (auto [role, name] : {std::pair{CREDIT_LABEL, DEVELOPER}, {FOUNDER_LABEL, FOUNDER}}) {
        if (!*name) continue;
        column.add(spacer(0, 4));
        centred(label(role, 8, FAINT, 1.6));
        centred(label(name, 12, INK, 0.4, 0.4));
    }
}

void notices(Column& column, Desk& desk)
{
    const std::pair<const char*, const char*> parts[] = {
        {"NOTICE", DISCLAIMER},
        {"PRIVACY", "Settings, progress and scores stay on this device. Nothing is sent."},
        {"SUPPORT", SUPPORT},
    };
    for (auto [title, text] : parts) {
        if (!*text) continue;
        column.add(label(title, 9.5, GOLD, 3, 0.5));
        column.add(wrap_label(text, 12, INK));
        column.add(rule());
    }
    auto& foot = column.add(hbox(12));
    auto& fiction = foot.add(wrap_label("Fictional vessels and training areas.", 9, FAINT));
    fiction.share_x = 1, fiction.fill_y = Fill::middle;
    foot.add(button(
        "LICENSES", [&desk] { desk.navigator.go({.screen = Screen::licenses}); }, Kind::secondary, 100, 34,
        11));
}

}

std::unique_ptr<Control> about(Desk& desk, const Where&)
{
    auto screen = root();
    auto& column = fill(*screen);
    column.add(header("ABOUT", [&desk] { desk.navigator.back(); }));
    auto& sides = column.add(hbox(26));
    sides.share_y = 1;
    auto& left = sides.add(vbox(4));
    left.least.x = px(270), left.fill_y = Fill::middle;
    studio(left);
    auto& card = sides.add(panel());
    card.share_x = 1, card.fill_y = Fill::middle;
    notices(card.add(vbox(8)), desk);
    return screen;
}
