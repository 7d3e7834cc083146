#include "engine/ui/control.h"
#include "engine/ui/ui.h"

Control::Control() = default;
Control::~Control() = default;

void Control::adopt(std::unique_ptr<Control> child)
{
    child->parent_ = this;
    children_.push_back(std::move(child));
}

std::unique_ptr<Control> Control::take(Control& child)
{
    auto i = std::find_if(children_.begin(), children_.end(), [&](auto& c) { return c.get() == &child; });
    if (i == children_.end()) return nullptr;
    std::unique_ptr<Control> taken = std::move(*i);
    children_.erase(i);
    taken->parent_ = nullptr;
    return taken;
}

void Control::clear()
{
    auto gone = std::move(children_);
    children_.clear();
}

void Control::to_front()
{
    if (!parent_) return;
    auto& all = parent_->children_;
    auto i = std::find_if(all.begin(), all.end(), [&](auto& c) { return c.get() == this; });
    std::rotate(i, i + 1, all.end());
}

Ui* Control::ui() const
{
    const Control* c = this;
    while (c->parent_) c = c->parent_;
    return c->ui_;
}

Control* Control::find(std::string_view wanted)
{
    for (auto& c : children_) {
        if (c->name == wanted) return c.get();
        if (Control* below = c->find(wanted)) return below;
    }
    return nullptr;
}

dvec2 Control::place_drawn() const
{
    return rect_.at() + shift + (parent_ ? parent_->scrolled : dvec2(0, 0));
}

// A point of this control as its parent sees it.
static dvec2 to_parent(const Control& c, dvec2 p)
{
    return c.place_drawn() + c.pivot + (p - c.pivot) * c.scale;
}

Rect Control::on_screen() const
{
    dvec2 a{0, 0}, b = size();
    for (const Control* c = this; c; c = c->parent_) a = to_parent(*c, a), b = to_parent(*c, b);
    return {a.x, a.y, b.x - a.x, b.y - a.y};
}

dvec2 Control::to_local(dvec2 p) const
{
    if (parent_) p = parent_->to_local(p);
    return (p - place_drawn() - pivot) / scale + pivot;
}

bool Control::shown() const
{
    for (const Control* c = this; c; c = c->parent_) {
        if (!c->visible) return false;
        if (!c->parent_) return c->ui_;
    }
    return false;
}

bool Control::hovered() const
{
    Ui* u = ui();
    return u && u->under_mouse() == this;
}

dvec2 Control::natural(double width) const
{
    const double w = std::max(width, needs_width());
    return {w, needs_height(w)};
}

void Control::set_rect(Control& child, const Rect& r)
{
    const bool other_size = r.w != child.rect_.w || r.h != child.rect_.h;
    child.rect_ = r;
    if (other_size) child.stale = true, child.resized();
    child.arrange();
}

void Control::fit(Control& child, Rect room)
{
    const double w = child.fill_x == Fill::all ? room.w : std::min(room.w, child.needs_width());
    const double h = child.fill_y == Fill::all ? room.h : std::min(room.h, child.needs_height(w));
    auto start = [](Fill f, double free) { return f == Fill::middle ? free / 2 : f == Fill::end ? free : 0; };
    child.set_rect(
        child, {room.x + start(child.fill_x, room.w - w), room.y + start(child.fill_y, room.h - h), w, h});
}

void Control::arrange()
{
    for (auto& c : children_) {
        if (!c->visible) continue;
        auto side = [](double share, double whole, double off) { return share * whole + off; };
        Rect r{
            side(c->anchor.left, rect_.w, c->offset.left), side(c->anchor.top, rect_.h, c->offset.top), 0, 0};
        r.w = side(c->anchor.right, rect_.w, c->offset.right) - r.x;
        r.h = side(c->anchor.bottom, rect_.h, c->offset.bottom) - r.y;
        auto grow = [](Grow g, double& at, double& length, double need) {
            if (need <= length) return;
            at -= g == Grow::onward ? 0 : (need - length) * (g == Grow::both ? 0.5 : 1);
            length = need;
        };
        grow(c->grow_x, r.x, r.w, c->needs_width());
        grow(c->grow_y, r.y, r.h, c->needs_height(r.w));
        set_rect(*c, r);
    }
}
