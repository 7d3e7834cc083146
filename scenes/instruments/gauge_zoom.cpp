#include "base/names.h"
#include "base/text.h"
#include "engine/ui/ui.h"
#include "scenes/instruments/gauge_strip.h"
#include "scenes/instruments/writing.h"
#include "scenes/kit/shell_ui.h"

using Writing::fitted;

namespace {

Color side(double v)
{
    return v > 0.5 ? Dial::GREEN : v < -0.5 ? Dial::RED : Dial::INK;
}

std::string rudder(double v)
{
    return std::abs(v) <= 0.5 ? "MID" : Writing::sided(v);
}

std::string wind_side(double angle)
{
    const bool ahead = angle < 2.5 || angle > 357.5, astern = std::abs(angle - 180) < 2.5;
    return ahead || astern ? "" : angle < 180 ? "S" : "P";
}

}

GaugeZoom::GaugeZoom(AnalogGauge::Kind k)
    : gauge(make<AnalogGauge>(k))
    , tap(gauge.tapped.connect([this] { close(); }))
{
    name = "gauge_zoom";
}

void GaugeZoom::close()
{
    if (!parent()) return;
    ShellUI::haptic(15);
    Ui* on = ui();
    std::unique_ptr<Control> self = parent()->take(*this);
    if (on) on->free_later(std::move(self));
}

void GaugeZoom::release(dvec2 at)
{
    if (!moved && Rect{0, 0, size().x, size().y}.contains(at)) close();
}

void GaugeZoom::set_day_night(TimeOfDay m)
{
    UIWidgets::set_day_night(m);
    gauge.set_day_night(m);
}

void GaugeZoom::resized()
{
    const double w = size().x, h = size().y;
    if (stacked()) {
        const double s = std::min(0.92 * w, 0.62 * h);
        gauge.place({(w - s) / 2, 0.055 * h, s, s});
    } else {
        const double s = std::min(0.74 * h, 0.4 * w);
        gauge.place({0.04 * w, (h - s) / 2 - 0.02 * h, s, s});
    }
}

GaugeZoom::Cells GaugeZoom::cells_of(const Readings& r)
{
    const double rot = std::round(r.rot), angle = r.wind.angle;
    const bool log = r.stw.live(), wind = r.anemometer == Reading::State::live;
    const std::string off = fixed(angle > 180 ? 360 - angle : angle) + "° ";
    const std::string order(ORDER_LABEL(r.telegraph));
    return {{
        {"HEADING", bearing_text(r.hdg) + "°", "GYRO", Dial::INK},
        {"RATE OF TURN", Writing::with_sign(rot),
            std::string("°/min  ")
                + (r.rot > 0.5         ? "STBD"
                        : r.rot < -0.5 ? "PORT"
                                       : ""),
            side(r.rot)},
        {"RUDDER", rudder(r.rudder),
            r.helm == HelmMode::hand ? "ORDER " + rudder(r.rudder_ordered) : "AUTOPILOT", side(r.rudder)},
        {"SHAFT RPM", fixed(r.rpm), order.substr(0, order.find(" (")),
            r.rpm < -0.5 ? Dial::AMBER : Dial::INK},
        {"SPEED STW", log ? fixed(r.stw.value, 1) : "—", "kn  ·  SOG " + fixed(r.sog, 1), Dial::INK},
        {"WIND REL", wind ? wind_side(angle) + off + fixed(r.wind.speed) : "—",
            wind ? "kn  ·  TRUE " + fixed(r.wind_kn) + " kn  Bf " + fixed(r.beaufort) : "kn", Dial::INK},
    }};
}

void GaugeZoom::show(const Readings& r)
{
    gauge.show(r);
    Cells now = cells_of(r);
    if (now == cells) return;
    cells = std::move(now);
    redraw();
}

void GaugeZoom::paint(const Dial& d)
{
    const double w = size().x, h = size().y, low = Writing::least(d);
    d.canvas.rect({0, 0, w, h}, d.K({0.01f, 0.025f, 0.05f, 0.97f}));
    const Rect& dial = gauge.rect();
    Rect area;
    if (stacked()) {
        area = {0.03 * w, dial.bottom() + 6, 0.94 * w, 0};
    } else {
        area = {dial.right() + 0.035 * w, 0.09 * h, 0, 0};
        area.w = w - area.x - 0.03 * w;
    }
    area.h = h - 24 - area.y;
    const double head = stacked() ? 0.026 * h : 0.55 * area.y;
    fitted(d, {area.x, head}, "INSTRUMENTS", std::max(10., 0.04 * h), 0.5 * area.w, Dial::GOLD, Align::left);
    fitted(
        d, {0.97 * w, head}, "TAP TO CLOSE", std::max(9., 0.03 * h), 0.4 * area.w, Dial::DIM, Align::right);

    const int columns = stacked() && w >= 600 ? 3 : 2, rows = (CELLS + columns - 1) / columns;
    const double cw = (area.w - 6 * (columns - 1)) / columns, ch = (area.h - 6 * (rows - 1)) / rows;
    for (int i = 0; i < CELLS; ++i)
        paint_cell(d, {area.x + i % columns * (cw + 6), area.y + i / columns * (ch + 6), cw, ch}, cells[i]);
    fitted(d, {w / 2, h - 12}, Names::NOTICE, std::max(10., low), w - 20, Dial::DIM);
}

void GaugeZoom::paint_cell(const Dial& d, const Rect& r, const Cell& c) const
{
    const double x = r.x + 10, room = r.w - 16;
    d.panel(r, 8, 0.85, 0.45);
    fitted(d, {x, r.y + 0.17 * r.h}, c.title, std::max(8., 0.14 * r.h), room, Dial::DIM, Align::left);
    fitted(d, {x, r.y + 0.53 * r.h}, c.value, 0.46 * r.h, room, c.color, Align::left);
    fitted(
        d, {x, r.y + 0.86 * r.h}, c.below, std::max(8., 0.12 * r.h), room, Dial::GOLD.at(0.9), Align::left);
}
