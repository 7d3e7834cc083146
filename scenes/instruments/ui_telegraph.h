#pragma once
#include "base/random.h"
#include "base/signal.h"
#include "scenes/kit/ui_widgets.h"
#include "sim/readings.h"

// The guarded button above the telegraph that takes the engine off its load programme.
class ProgButton : public UIWidgets {
public:
    ProgButton();
    Signal<> pressed;

    void cancel_pointer() override;
    void tick(double dt) override;

protected:
    void paint(const Dial&) override;
    void press(dvec2) override;
    void release(dvec2) override;

private:
    double armed = 0;  // s since it appeared
    bool down = false;
};

// The engine-order telegraph: a lever along ten plates, and the engine room's pointer, which answers each
// order after a while. It only tells what the hand wants; the ship answers through show().
class TelegraphDial : public UIWidgets {
public:
    static constexpr double KEY = 34;                  // units above it for its load programme's key
    static constexpr double PLATES[] = {0.36, 0.915};  // from where to where, in parts of its width

    explicit TelegraphDial(uint64_t seed = 0);

    Signal<Telegraph> order_changed;  // by the lever
    Signal<Telegraph> acknowledged;   // the pointer has come to the order: the bell rings
    Signal<> programme_cancel;

    void show(const Readings&);
    void reset(Telegraph);  // lever and pointer stand there at once, and no bell rings
    bool is_answered() const { return reply == order && !due && wait < 0; }

    void set_day_night(TimeOfDay) override;
    void cancel_pointer() override;
    void tick(double dt) override;
    bool hit(dvec2) const override;  // not on the figures above nor on the legend below
    bool event(const Event&) override;

    double preview_floor
        = INFINITY;  // units below the dial's top: lower down there is no room for the preview
    double reply_min = 2, reply_max = 4;  // s until the engine room answers

    // Where an order's plate is, for those who point at it.
    dvec2 order_point(Telegraph) const;

    ProgButton& prog_btn;

protected:
    void paint(const Dial&) override;
    void press(dvec2) override;
    void drag(dvec2) override;
    void release(dvec2) override;
    void resized() override;

private:
    // As shown
    struct Shown {
        double rpm = 0, full = 0;
        std::string status;
        bool operator==(const Shown&) const = default;
    };

    double pitch() const { return 0.075 * size().y; }
    double row_y(double row) const { return 0.177 * size().y + (row + 0.5) * pitch(); }
    double target_rpm(Telegraph) const;
    void follow(double y, bool first);
    void commit(Telegraph);
    void begin_reply();

    void paint_panel(const Dial&, double s) const;
    void paint_plates(const Dial&, double s) const;
    void paint_lever(const Dial&, double s) const;
    void paint_legend(const Dial&, double s) const;
    void paint_preview(const Dial&, double s) const;

    Shown engine;
    Telegraph order = Telegraph::STOP, reply = Telegraph::STOP;
    Telegraph hover = Telegraph::STOP;  // under the lever while it is held
    double lever = 5, pointer = 5;      // rows
    double grip = 0;                    // where on the handle it was taken
    bool held = false;
    double wait = -1;  // s until the engine room answers; below 0: it has
    bool due = false;  // its answer is on the way to the pointer
    double blink = 0;  // 0 to 1, once a second
    Random random;
    Connection guard;
};

// What the engine is about, for the telegraph's legend; empty when it simply runs.
std::string engine_status(const Readings&);
