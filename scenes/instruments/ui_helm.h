#pragma once
#include "base/signal.h"
#include "scenes/kit/ui_widgets.h"
#include "sim/readings.h"

// The helm: a wheel, or the autopilot's course knob, amid the scales of rudder and rate of turn, with its
// AUTO/HAND switch, one button and four readouts. It only tells what the hand wants; the ship answers through
// show().
class HelmControl : public UIWidgets {
public:
    HelmControl();

    Signal<HelmMode> mode_changed;
    Signal<double> rudder_ordered;  // degrees, starboard positive
    Signal<double> course_set;      // whole degrees, 0 to 359

    void show(const Readings&);  // what the hand holds stays as the hand has it
    void cancel_pointer() override;
    void tick(double dt) override;

protected:
    void paint(const Dial&) override;
    void press(dvec2) override;
    void drag(dvec2) override;
    void release(dvec2) override;

private:
    enum class Zone { none, wheel, knob, scale, button, selector };
    struct Parts {
        dvec2 c;
        double R;
        Rect left, right, button;
    };
    // As shown: what differs less looks the same.
    struct Shown {
        HelmMode mode = HelmMode::autopilot;
        double course = 0, ordered = 0;       // degrees
        double rudder = 0, rot = 0, hdg = 0;  // degrees; degrees a minute
        bool operator==(const Shown&) const = default;
    };

    Parts parts() const;
    Zone zone_at(dvec2) const;
    std::optional<double> turned(dvec2);  // degrees since the last event
    void turn_wheel(double by);
    void turn_knob(double by);
    void pick(double clock);
    void order_rudder(double);
    void set_course(double);

    void paint_selector(const Dial&, const Parts&) const;
    void paint_readouts(const Dial&, const Parts&) const;
    void paint_scales(const Dial&, const Parts&) const;
    void paint_wheel(const Dial&, const Parts&) const;
    void paint_knob(const Dial&, const Parts&) const;

    Shown ship;
    double hdg = 0;  // unrounded, to be held
    Zone zone = Zone::none;
    std::optional<double> last;  // clock angle of the hand about the centre; none while it is too near
    double raw = 0;              // the wheel's rudder before it snaps
    double grooves = 0;          // degrees, how the knob stands
    double unspent = 0;          // degrees turned that make no step yet
    double swept = 0;            // degrees turned in this frame
    double spin = 0;             // degrees/s, smoothed
};
