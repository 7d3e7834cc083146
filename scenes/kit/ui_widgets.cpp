#include "scenes/kit/ui_widgets.h"
#include "scenes/kit/shell_ui.h"
#include <glm/geometric.hpp>

UIWidgets::UIWidgets()
    : font(ShellUI::font(0, 0.18).tabular())
{
}

void UIWidgets::set_day_night(TimeOfDay m)
{
    if (mode_ == m) return;
    mode_ = m;
    redraw();
}

void UIWidgets::cancel_pointer()
{
    ptr = -1;
    moved = false;
}

void UIWidgets::draw(Canvas& c)
{
    const double shown = on_screen().w;
    paint(Dial{c, mode_, font, shown > 0 ? size().x / shown : 0});
}

bool UIWidgets::event(const Event& e)
{
    const double still = e.pointer ? 10 : 6;  // a thumb rolls
    switch (e.kind) {
    case Event::Kind::press:
        if (ptr >= 0) return true;  // a second finger
        ptr = e.pointer, press_pos = e.at, moved = false;
        press(e.at);
        return true;
    case Event::Kind::drag:
        if (e.pointer != ptr) return true;
        moved |= glm::distance(e.at, press_pos) > still;
        drag(e.at);
        return true;
    case Event::Kind::release:
        if (e.pointer != ptr) return true;
        ptr = -1;
        release(e.at);
        return true;
    case Event::Kind::cancel:
        if (e.pointer == ptr) cancel_pointer();
        return true;
    default:
        return false;
    }
}

void cancel_panel(Control& c)
{
    if (auto* w = dynamic_cast<UIWidgets*>(&c)) w->cancel_pointer();
    for (auto& below : c.children()) cancel_panel(*below);
}

bool ScreenTap::completed(const Event& e, dvec2 bounds, int current)
{
    constexpr double STILL = 10;
    using Kind = Event::Kind;
    if (e.kind != Kind::press && e.kind != Kind::drag && e.kind != Kind::release && e.kind != Kind::cancel)
        return false;
    if (pointer >= 0 && e.pointer != pointer) return false;
    if (e.kind == Kind::press) return pointer = e.pointer, origin = e.at, mode = current, false;
    if (pointer < 0) return false;
    if (e.kind == Kind::cancel || current != mode || glm::distance(e.at, origin) > STILL)
        return reset(), false;
    if (e.kind == Kind::drag) return false;
    reset();
    return Rect{0, 0, bounds.x, bounds.y}.contains(e.at);
}
