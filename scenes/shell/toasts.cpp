#include "scenes/shell/toasts.h"

using namespace ShellUI;

constexpr double FADE = 0.5;                // s, the last of it
constexpr double BANNER = 320, NOTE = 360;  // wide, in design pixels

Toasts::Place Toasts::make(Control& sheet)
{
    Panel& panel = sheet.add(ShellUI::panel(0.9, 9));
    panel.hand = Control::Hand::ignore;
    panel.visible = false;
    Label& text = panel.add(wrap_label("", 10, GOLD_LIGHT, NOTE));
    text.align = Align::centre;
    return {&panel, &text};
}

Toasts::Toasts(Control& banners, Control& notes)
    : banner(make(banners))
    , note(make(notes))
{
    note.panel->anchor = {0.5, 0, 0.5, 0};
    note.panel->grow_x = Grow::both;
}

void Toasts::say(std::string_view text, double seconds, Color ink)
{
    const double size = text.size() > 140 ? 8.5 : 10;  // a long one leaves more of the view
    for (auto [place, width] : {std::pair(&banner, BANNER), {&note, NOTE}}) {
        place->text->text = text, place->text->color = ink;
        place->text->text_size = pxi(size), place->text->least.x = px(width);
    }
    note.panel->offset = {0, px(70), 0, px(70)};
    left = std::max(seconds, 1.0);
    of_bridge = bridge;
}

void Toasts::leave_bridge()
{
    bridge = false;
    if (of_bridge) left = 0;
}

void Toasts::frame(double dt, bool on_bridge, bool room)
{
    bridge = on_bridge;
    if (of_bridge && !bridge) room = false;
    if (room) left = std::max(0.0, left - dt);
    banner.panel->visible = on_bridge && room && left > 0;
    note.panel->visible = !on_bridge && room && left > 0;
    banner.panel->tint.a = note.panel->tint.a = float(std::min(left / FADE, 1.0));
}

void Toasts::tell(HudState& hud) const
{
    hud.need(HudPanel::toast) = banner.panel->visible ? banner.panel->natural() : dvec2(0);
}

void Toasts::place(const HudPlan& plan, bool red)
{
    const HudPlace& p = plan[HudPanel::toast];
    banner.panel->place(p.home);
    banner.panel->scale = p.scale, banner.panel->pivot = p.pivot;
    const float a = banner.panel->tint.a;
    banner.panel->tint = red ? Color{1, 0.53f, 0.42f, a} : Color{1, 1, 1, a};
}
