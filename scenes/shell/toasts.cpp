#include "scenes/shell/toasts.h"

using namespace ShellUI;

constexpr double FADE = 0.5;  // s, the last of it

Toasts::Place Toasts::make(Control& sheet, double width)
{
    Panel& panel = sheet.add(ShellUI::panel(0.9, 9));
    panel.hand = Control::Hand::ignore;
    panel.visible = false;
    panel.anchor = {0.5, 0, 0.5, 0};
    panel.grow_x = Grow::both;
    Label& text = panel.add(wrap_label("", 10, GOLD_LIGHT, width));
    text.align = Align::centre;
    return {&panel, &text};
}

Toasts::Toasts(Control& bridge, Control& notes)
    : banner(make(bridge, 460))
    , note(make(notes, 360))
{
    banner.panel->offset = {0, px(58), 0, px(58)};
    note.panel->offset = {0, px(70), 0, px(70)};
}

void Toasts::say(std::string_view text, double seconds)
{
    banner.text->text = note.text->text = text;
    left = std::max(seconds, 1.0);
}

void Toasts::frame(double dt, bool on_bridge, bool room)
{
    if (room) left = std::max(0.0, left - dt);
    banner.panel->visible = on_bridge && room && left > 0;
    note.panel->visible = !on_bridge && room && left > 0;
    banner.panel->tint.a = note.panel->tint.a = float(std::min(left / FADE, 1.0));
}
