#pragma once
#include "engine/ui/containers.h"

// A list longer than its place: dragged with a finger from anywhere, also from its buttons; wheel; bar.
struct Scroll : Container {
    double offset = 0;  // units scrolled; one set before the first layout holds
    double slack = 14;  // a finger moves so far before the list does, so that a tap still presses
    double bar = 6;     // width of the bar; it takes its room only when there is more than fits
    Color bar_color = WHITE;

    Scroll() { clips = true, share_x = share_y = 1; }

    double length() const { return inner; }
    double most() const { return std::max(0., inner - size().y); }

    bool event(const Event&) override;
    bool takes_over(const Event&) override;
    void tick(double dt) override;
    void draw(Canvas&) override;

protected:
    double content_width() const override;
    void arrange() override;

private:
    struct Bar;
    void move(double by);

    double inner = 0;
    double pressed_at = 0;        // where a finger went down
    double speed = 0, moved = 0;  // units a second after the finger has left; since the last frame
    bool dragged = false;
    Control* bar_control = nullptr;
};
