#include "scenes/instruments/gauge_strip.h"

namespace {

constexpr double GAP = 4, PAD = 5;  // units between the dials and around them

}

GaugeStrip::GaugeStrip()
{
    using Kind = AnalogGauge::Kind;
    for (Kind k : {Kind::gyro, Kind::speed, Kind::wind}) {
        AnalogGauge& g = make<AnalogGauge>(k);
        gauges[k] = &g;
        taps.push_back(g.tapped.connect([this, k] { enlarge(k); }));
    }
    least = {width_for(54), 54};
}

double GaugeStrip::width_for(double height)
{
    return 2 * PAD + 3 * (height - 2 * PAD) + 2 * GAP;
}

void GaugeStrip::resized()
{
    const double side = std::min(size().y - 2 * PAD, (size().x - 2 * PAD - 2 * GAP) / 3);
    double x = (size().x - 3 * side - 2 * GAP) / 2;
    for (AnalogGauge* g : gauges) g->place({x, (size().y - side) / 2, side, side}), x += side + GAP;
}

void GaugeStrip::show(const Readings& r)
{
    for (AnalogGauge* g : gauges) g->show(r);
    if (open) open->show(r);
}

void GaugeStrip::set_day_night(TimeOfDay m)
{
    UIWidgets::set_day_night(m);
    for (AnalogGauge* g : gauges) g->set_day_night(m);
    if (open) open->set_day_night(m);
}

void GaugeStrip::enlarge(AnalogGauge::Kind k)
{
    if (open) open->close();
    open = &parent()->make<GaugeZoom>(k);
    open->cover();
    open->set_day_night(mode());
}

void GaugeStrip::paint(const Dial& d)
{
    const Rect all{0, 0, size().x, size().y};
    d.rrect(all, std::min(all.h / 2, 40.), {0.035f, 0.065f, 0.12f, 0.72f}, Dial::GOLD.at(0.55), 1);
}
