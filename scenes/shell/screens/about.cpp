#include "base/names.h"
#include "scenes/shell/screens/frame.h"
#include "scenes/shell/screens/screens.h"
#include "scenes/shell/shell_data.h"

using namespace ShellUI;
using namespace ShellData;

namespace {

void studio(Column& column)
{
    auto centred = [&](std::unique_ptr<Control> c) { column.add(std::move(c)).fill_x = Fill::middle; };
    column.add(logo(88));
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

void notices(Column& column, Desk& desk, Action privacy)
{
    const std::pair<const char*, const char*> parts[] = {
        {"NOTICE", Names::NOTICE},
        {"PRIVACY", PRIVACY},
        {"SUPPORT", SUPPORT},
    };
    for (auto [title, text] : parts) {
        if (!*text) continue;
        column.add(label(title, 9.5, GOLD, 3, 0.5));
        column.add(wrap_label(text, 12, INK));
        column.add(rule());
    }
    auto& foot = column.add(hbox(12));
    auto& fiction = foot.add(
        wrap_label("Fictional vessels and training areas. Drawn by the maker's own engine on SDL and OpenGL.",
            9, FAINT));
    fiction.share_x = 1, fiction.fill_y = Fill::middle;
    foot.add(button("PRIVACY", std::move(privacy), Kind::secondary, 100, 34, 11)).name = "privacy";
    foot.add(button(
        "LICENSES", [&desk] { desk.navigator.go({.screen = Screen::licenses}); }, Kind::secondary, 100, 34,
        11));
}

// The whole statement, in the place of the rest.
std::unique_ptr<Panel> statement(Action back)
{
    auto card = panel();
    card->share_y = 1, card->visible = false;
    auto& column = card->add(vbox(8));
    auto& head = column.add(hbox(10));
    head.add(label("PRIVACY POLICY", 13, GOLD_LIGHT, 1.5, 0.5)).share_x = 1;
    head.add(button("BACK TO ABOUT", std::move(back), Kind::secondary, 130, 32, 10.5));
    auto& text = column.add(scroll()).add(margin(2, 0, 12, 0)).add(vbox(6));
    for (auto [title, paragraph] : PRIVACY_TEXT) {
        if (*title) text.add(label(title, 11.5, GOLD_LIGHT, 0.3, 0.6));
        text.add(wrap_label(paragraph, 11, INK));
    }
    return card;
}

}

std::unique_ptr<Control> about(Desk& desk, const Where&)
{
    auto screen = root();
    auto& column = fill(*screen);
    column.add(header("ABOUT", [&desk] { desk.navigator.back(); }));
    auto& sides = column.add(hbox(26));
    sides.share_y = 1;
    auto swap = std::make_shared<Control*>();
    auto turn = [swap, &sides](bool privacy) { sides.visible = !privacy, (*swap)->visible = privacy; };
    *swap = &column.add(statement([turn] { turn(false); }));

    auto& left = sides.add(vbox(4));
    left.least.x = px(270), left.fill_y = Fill::middle;
    studio(left);
    auto& card = sides.add(panel());
    card.share_x = 1, card.fill_y = Fill::middle;
    notices(card.add(vbox(8)), desk, [turn] { turn(true); });
    return screen;
}
