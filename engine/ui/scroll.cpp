/*
 * Shows contents through a window that wheel, finger and bar move by changing offset, which move()
 * keeps between 0 and most(). arrange() measures the contents, decides whether the bar is needed
 * and places both. For a finger, takes_over() tells when a press has become a scroll, event()
 * applies the drags and sums them in moved, and tick() makes a speed of that sum, with which the
 * list runs on after the release.
 */
#include "engine/ui/scroll.h"
#include <cmath>
#include <utility>

// Over the content, at the right edge.
struct Scroll::Bar : Control {
    Scroll& list;
    // Where on the knob the pointer holds it, so that the knob doesn't jump when the drag begins.
    double grip = 0;

    explicit Bar(Scroll& s)
        : list(s)
    {
        keeps_drags = true;
    }

    Rect knob() const
    {
        // In a list 200 high with a bar 6 wide, contents of 1000 give a knob of 40; contents of
        // 10000 would give 4, so the least of 18 holds.
        const double h = std::max(size().y * size().y / std::max(list.length(), 1.), 3 * size().x);
        const double at = list.most() > 0 ? list.offset / list.most() : 0;
        return {0, at * (size().y - h), size().x, h};
    }
    void draw(Canvas& c) override
    {
        const bool near = hovered() || held();
        c.box(knob().grown(near ? 0 : -size().x / 5),
            {list.bar_color.faded(near ? 0.6 : 0.35), CLEAR, 0, size().x / 2});
    }
    // mark() has held() but not hovered(), so this change must ask for the redraw itself.
    void hover(bool) override { redraw(); }
    void mark(Mark& m) const override { m.add(list.offset, list.length(), list.bar_color, held()); }
    bool hit(dvec2 p) const override
    {
        return Rect{0, 0, size().x, size().y}.grown(size().x / 2).contains(p);
    }
    bool event(const Event& e) override
    {
        if (e.kind == Event::Kind::press) {
            const Rect k = knob();
            // A press beside the knob takes it by its middle, which then comes to the pointer.
            grip = e.at.y >= k.y && e.at.y < k.bottom() ? e.at.y - k.y : k.h / 2;
        }
        if (e.kind == Event::Kind::press || e.kind == Event::Kind::drag) {
            const double way = size().y - knob().h;
            // With a way of 160 and most() at 800, a knob 80 from the top means an offset of 400.
            // move(0) then clamps it and passes it on to the children.
            if (way > 0) list.offset = (e.at.y - grip) / way * list.most(), list.move(0);
        }
        return e.kind != Event::Kind::wheel;
    }
};

double Scroll::content_width() const
{
    double w = 0;
    for (auto& c : children())
        if (c->visible && c.get() != bar_control) w = std::max(w, c->needs_width());
    return w;
}

void Scroll::arrange()
{
    if (!bar_control) bar_control = &make<Bar>(*this);
    if (children().back().get() != bar_control) bar_control->to_front();
    auto contents = [&](double width) {
        double h = 0;
        for (auto& c : children())
            if (c->visible && c.get() != bar_control) h = std::max(h, c->needs_height(width));
        return h;
    };
    double width = size().x;
    inner = contents(width);
    bar_control->visible = inner > size().y + 0.5;
    // Narrower contents may be higher, so they are measured again: of 300 units, a bar of 6 leaves
    // them 292.
    if (bar_control->visible) inner = contents(width -= bar + 2);
    move(0);
    for (auto& c : children())
        if (c->visible && c.get() != bar_control) set_rect(*c, {0, 0, width, std::max(inner, size().y)});
    if (bar_control->visible) set_rect(*bar_control, {size().x - bar, 0, bar, size().y});
}

void Scroll::move(double by)
{
    offset = std::clamp(offset + by, 0., most());
    scrolled.y = -offset;
    // The bar is a child like the contents, so its shift has to undo what scrolled does to it.
    if (bar_control) bar_control->shift.y = offset;  // it stays
}

bool Scroll::takes_over(const Event& e)
{
    if (e.pointer == 0) return false;  // the mouse has the wheel and the bar
    if (e.kind == Event::Kind::press) {
        pressed_at = e.at.y;
        dragged = false;
        return std::abs(std::exchange(speed, 0)) > 60;  // it stops the list, and presses nothing
    }
    // With a slack of 14, a finger 14 units away from its press is still a tap.
    if (std::abs(e.at.y - pressed_at) <= slack || most() <= 0) return false;
    dragged = true;
    return true;
}

bool Scroll::event(const Event& e)
{
    switch (e.kind) {
    case Event::Kind::wheel: {
        const double before = offset;
        speed = 0;
        move(-e.factor * 48);
        // Also taken at either end, so that a list around this one doesn't start to move there.
        return offset != before || most() > 0;
    }
    case Event::Kind::press:
        // Called for what it sets, the place of the press and a speed of 0; its answer isn't
        // needed here.
        takes_over(e);
        return e.pointer != 0;
    case Event::Kind::drag:
        if (!dragged && !takes_over(e)) return true;
        move(-e.moved.y), moved -= e.moved.y;
        return true;
    case Event::Kind::release:
        return dragged = false, true;
    case Event::Kind::cancel:
        return dragged = false, speed = 0, true;
    default:
        return false;
    }
}

// After the finger has left, the list runs out.
void Scroll::tick(double dt)
{
    if (inner > 0 && scrolled.y != -offset) move(0);  // written by others
    if (dt <= 0) return;
    if (held()) {
        // Smoothed over the frames: 8 units in 0.016 s are 500 a second, which makes 300 in the
        // first frame and 420 in the second.
        speed = speed * 0.4 + moved / dt * 0.6;
    } else if (speed != 0) {
        move(speed * dt);
        // Fades with time and not with the number of frames; a speed of 600 runs on for about 150
        // units.
        speed *= std::exp(-4 * dt);
        if (std::abs(speed) < 8 || offset <= 0 || offset >= most()) speed = 0;
    }
    moved = 0;
}

void Scroll::draw(Canvas&) { }
