#pragma once
#include "engine/ui/control.h"
#include "scenes/kit/dial.h"

// The base of everything drawn in the exercise's HUD: a control that draws itself with a Dial, by day, dusk
// and night, and turns what fingers and mouse do into one gesture.
class UIWidgets : public Control {
public:
    UIWidgets();

    Font font;

    TimeOfDay mode() const { return mode_; }
    bool night() const { return mode_ == TimeOfDay::night; }
    virtual void set_day_night(TimeOfDay);  // widgets that own others pass it on
    virtual void cancel_pointer();          // forgets the gesture; nothing is released
    bool held() const { return ptr >= 0; }

    bool event(const Event&) override;
    void draw(Canvas&) final;

protected:
    virtual void paint(const Dial&) { }
    virtual void press(dvec2) { }
    virtual void drag(dvec2) { }
    virtual void release(dvec2) { }  // a tap when it hasn't moved and lies inside

    int ptr = -1;  // the pointer that holds it
    dvec2 press_pos{0, 0};
    bool moved = false;  // more than 6 units away from there, at any time

private:
    TimeOfDay mode_ = TimeOfDay::day;
};

// Ends the gestures on a panel and all below it, before it is moved, folded or hidden.
void cancel_panel(Control&);

// Tells a tap from a drag on a chart or a radar picture. `mode` is what a tap would mean: when that changes
// between press and release, there was none.
struct ScreenTap {
    static constexpr double REACH = 24;  // units: a tap so far beside a ship still means her

    int pointer = -1;
    dvec2 origin{0, 0};
    int mode = -1;

    void reset() { *this = {}; }
    bool completed(const Event&, dvec2 bounds, int current);
};
