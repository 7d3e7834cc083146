#include "scenes/instruments/signals_panel.h"

namespace {

constexpr double GAP = 4, PAD = 5, KEY_H = 46, LOW_H = 30;  // units

double height_of(SignalsPanel::Line l)
{
    return l == SignalsPanel::Line::signals ? KEY_H : LOW_H;
}

}

SignalsPanel::SignalsPanel()
    : whistle(add("WHISTLE", 84, Line::signals))
    , more(add("SIGNALS", 70, Line::calls))
    , fog(add("FOG SIG", 70, Line::signals))
    , vhf(add("VHF", 60, Line::calls))
    , master(add("CALL\nMASTER", 70, Line::calls))
{
    vhf.visible = master.visible = false;
    vhf.name = "VHF", vhf.tip = "Call another station";
    master.name = "CallMaster", master.tip = "Call the Master to the bridge";
    master.widest = "ON BRIDGE";
    more.name = "Signals", more.tip = "Rule 34 sound signals";
}

HudKey& SignalsPanel::add(std::string text, double width, Line line)
{
    HudKey& key = make<HudKey>(std::move(text), dvec2(width, KEY_H));
    keys.push_back({&key, line});
    return key;
}

void SignalsPanel::set_day_night(TimeOfDay m)
{
    UIWidgets::set_day_night(m);
    for (Entry& e : keys) e.key->set_day_night(m);
}

dvec2 SignalsPanel::form(bool narrow, bool calls_apart) const
{
    dvec2 need{0, PAD};
    for (Line line : {Line::calls, Line::signals}) {
        double w = 0;
        for (const Entry& e : keys)
            if (e.key->visible && line_of(e, calls_apart) == line) w += e.key->wants(narrow) + GAP;
        if (w <= 0) continue;
        need.x = std::max(need.x, w - GAP);
        need.y += height_of(line) + GAP;
    }
    return {need.x + 2 * PAD, need.y - GAP + PAD};
}

std::array<dvec2, 6> SignalsPanel::forms()
{
    Mark now;
    for (const Entry& e : keys) now.add(e.key->visible, e.key->text);
    if (std::exchange(measured_for, now.sum) != now.sum) {
        measured = {form(false, false), form(true, false), form(true, true)};
        place_keys();
    }
    return measured;
}

void SignalsPanel::take(dvec2 wanted)
{
    const bool narrow = wanted != measured[0], calls_apart = narrow && wanted != measured[1];
    if (narrow == slim && calls_apart == apart) return;
    slim = narrow, apart = calls_apart;
    place_keys();
}

// Each row's keys share its width.
void SignalsPanel::place_keys()
{
    double y = PAD;
    for (Line line : {Line::calls, Line::signals}) {
        double w = 0;
        int n = 0;
        for (Entry& e : keys) {
            e.key->slim = slim;
            if (e.key->visible && line_of(e, apart) == line) w += e.key->wants(slim), ++n;
        }
        if (!n) continue;
        const double k = (size().x - 2 * PAD - GAP * (n - 1)) / w;
        double x = PAD;
        for (Entry& e : keys) {
            if (!e.key->visible || line_of(e, apart) != line) continue;
            const double kw = e.key->wants(slim) * k;
            e.key->least.y = height_of(line);
            e.key->place({x, y, kw, height_of(line)});
            x += kw + GAP;
        }
        y += height_of(line) + GAP;
    }
}

void SignalsPanel::paint(const Dial& d)
{
    d.rrect({0, 0, size().x, size().y}, 7, hex(0x09151F, 0.92), hex(0x73838E, 0.8), 1);
}
