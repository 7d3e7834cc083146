#include "scenes/instruments/ui_helm.h"
#include "scenes/kit/shell_ui.h"

using namespace SimMath;

namespace {

constexpr double HARD = MMGModel::RUDDER_MAX;
constexpr double DETENTS[] = {-HARD, -20, -10, -5, 0, 5, 10, 20, HARD};  // degrees of rudder
constexpr double WHEEL_RATIO = 3;                                        // degrees of wheel for one of rudder
constexpr double SCALE_SPAN = 70;                                        // degrees of dial for full rudder
constexpr double KNOB_STEP = 15;                                         // degrees of knob for one of course
constexpr double FAST_DEG_S = 300;                                       // spun faster, a step is worth ten
constexpr double THUMB = 39.4;                                           // units: never less for a thumb
constexpr double DEAD_HUB
    = 0.2;  // of the dial's radius: a hand crossing the hub must not turn by 180 degrees

// The detent within reach, or the nearest whole degree.
double snap(double v, double window)
{
    for (double d : DETENTS)
        if (std::abs(v - d) <= window) return d;
    return std::round(v);
}

}

HelmControl::HelmControl()
{
    font = ShellUI::display(620).tabular();
    least = {240, 120};
    keeps_drags = true;
}

HelmControl::Parts HelmControl::parts() const
{
    const double w = size().x, h = size().y, R = 0.485 * h;
    const dvec2 c{w / 2, h / 2};
    const Rect left{0, 0, std::max(40., c.x - R - 6), h};
    const double x = c.x + R + 6, b = std::clamp(0.33 * h, 44., 64.);
    return {c, R, left, {x, 0, std::max(40., w - x), h}, {4, h - 4 - b, left.w - 8, b}};
}

HelmControl::Zone HelmControl::zone_at(dvec2 at) const
{
    const Parts p = parts();
    const double r = glm::distance(at, p.c);
    const bool by_hand = ship.mode == HelmMode::hand;
    if (r <= p.R) {
        if (r < std::max(0.58 * p.R, THUMB)) return by_hand ? Zone::wheel : Zone::knob;
        const bool on_scale = std::abs(Dial::clock_of(at - p.c)) > 180 - SCALE_SPAN - 8;
        return by_hand && on_scale ? Zone::scale : Zone::none;
    }
    if (p.button.contains(at)) return Zone::button;
    return p.left.contains(at) ? Zone::selector : Zone::none;
}

void HelmControl::press(dvec2 at)
{
    zone = zone_at(at);
    raw = ship.ordered, unspent = swept = spin = 0;
    last.reset();
    turned(at);
    if (zone == Zone::scale) pick(Dial::clock_of(at - parts().c));
    redraw();
}

std::optional<double> HelmControl::turned(dvec2 at)
{
    const Parts p = parts();
    if (glm::distance(at, p.c) < DEAD_HUB * p.R) return last.reset(), std::nullopt;
    const double now = Dial::clock_of(at - p.c);
    const std::optional<double> before = std::exchange(last, now);
    if (!before) return std::nullopt;
    return ang_diff(*before, now);
}

void HelmControl::drag(dvec2 at)
{
    if (zone == Zone::scale) pick(Dial::clock_of(at - parts().c));
    if (zone != Zone::wheel && zone != Zone::knob) return;
    const std::optional<double> by = turned(at);
    if (!by) return;
    if (zone == Zone::wheel)
        turn_wheel(*by);
    else
        turn_knob(*by);
    redraw();
}

void HelmControl::turn_wheel(double by)
{
    raw = std::clamp(raw + by / WHEEL_RATIO, -HARD, HARD);
    order_rudder(snap(raw, 1.2));
}

void HelmControl::turn_knob(double by)
{
    swept += std::abs(by);
    grooves = norm360(grooves + by);
    unspent += by;
    if (!moved) return;  // a thumb rolls in a tap
    const double steps = std::trunc(unspent / KNOB_STEP);
    unspent -= steps * KNOB_STEP;
    if (steps != 0) set_course(ship.course + steps * (spin > FAST_DEG_S ? 10 : 1));
}

void HelmControl::tick(double dt)
{
    constexpr double SMOOTH = 0.04;  // s
    if (zone == Zone::knob && dt > 0)
        spin += (1 - std::exp(-dt / SMOOTH)) * (std::exchange(swept, 0) / dt - spin);
}

void HelmControl::release(dvec2 at)
{
    const Parts p = parts();
    switch (std::exchange(zone, Zone::none)) {
    case Zone::wheel:
        order_rudder(snap(raw, 1.6));
        break;
    case Zone::knob:
        if (!moved && glm::distance(at, p.c) <= std::max(0.62 * p.R, THUMB))
            set_course(ship.course + (at.x > p.c.x ? 1 : -1));
        break;
    case Zone::selector:
        if (moved || !p.left.contains(at) || p.button.contains(at)) break;
        ship.mode = ship.mode == HelmMode::hand ? HelmMode::autopilot : HelmMode::hand;
        ShellUI::haptic(15);
        mode_changed(ship.mode);
        break;
    case Zone::button:
        if (!p.button.contains(at)) break;
        if (ship.mode == HelmMode::hand)
            order_rudder(0);
        else
            set_course(hdg);
        break;
    default:
        break;
    }
    raw = ship.ordered, spin = 0;
    redraw();
}

void HelmControl::cancel_pointer()
{
    UIWidgets::cancel_pointer();
    if (zone == Zone::none) return;
    zone = Zone::none, raw = ship.ordered, spin = 0;
    redraw();
}

// The detent nearest to where the hand lies on the rudder's scale.
void HelmControl::pick(double clock)
{
    const double v = ang_diff(clock, 180) / SCALE_SPAN * HARD;
    double best = 0;
    for (double d : DETENTS)
        if (std::abs(v - d) < std::abs(v - best)) best = d;
    raw = best;
    order_rudder(best);
}

void HelmControl::order_rudder(double v)
{
    if (v == ship.ordered) return;
    ship.ordered = v;
    if (std::ranges::count(DETENTS, v)) ShellUI::haptic(15);
    rudder_ordered(v);
    redraw();
}

void HelmControl::set_course(double v)
{
    v = norm360(std::round(v));
    if (v == ship.course) return;
    ship.course = v;
    ShellUI::haptic(15);
    course_set(v);
    redraw();
}

void HelmControl::show(const Readings& r)
{
    auto to = [](double step, double v) { return std::round(v / step) * step; };
    hdg = r.hdg;
    Shown now{r.helm, to(0.1, r.course), to(0.1, r.rudder_ordered), to(0.1, r.rudder), to(0.2, r.rot),
        to(0.1, r.hdg)};
    if (zone == Zone::selector) now.mode = ship.mode;
    if (zone == Zone::knob) now.course = ship.course;
    if (zone == Zone::wheel || zone == Zone::scale) now.ordered = ship.ordered;
    if (now == ship) return;
    ship = now;
    if (zone != Zone::wheel) raw = ship.ordered;
    redraw();
}
