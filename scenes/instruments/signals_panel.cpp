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
    more.name = "Signals", more.tip = "Rule 34 sound signals";
}

HudKey& SignalsPanel::add(std::string text, double width, Line line)
{
    HudKey& key = make<HudKey>(std::move(text), dvec2(width, line == Line::weather ? LOW_H : KEY_H),
        line == Line::weather ? 10 : 12);
    key.set_day_night(mode());
    keys.push_back({&key, line});
    return key;
}

void SignalsPanel::set_day_night(TimeOfDay m)
{
    UIWidgets::set_day_night(m);
    for (Entry& e : keys) e.key->set_day_night(m);
}

SignalsPanel::Line SignalsPanel::line_of(const Entry& e) const
{
    return e.line == Line::calls && !apart ? Line::signals : e.line;
}

double SignalsPanel::row_width(Line line, bool slim, bool calls_apart) const
{
    double w = 0;
    for (const Entry& e : keys) {
        const Line at = e.line == Line::calls && !calls_apart ? Line::signals : e.line;
        if (e.key->visible && at == line) w += e.key->wants(slim) + GAP;
    }
    return std::max(0., w - GAP);
}

dvec2 SignalsPanel::fit(double room)
{
    room -= 2 * PAD;
    const bool slim = row_width(Line::signals, false, false) > room;
    apart = slim && row_width(Line::signals, true, false) > room;
    dvec2 need{0, PAD};
    for (Line line : {Line::calls, Line::signals, Line::weather}) {
        const double w = row_width(line, slim, apart);
        if (w <= 0) continue;
        need.x = std::max(need.x, w);
        need.y += height_of(line) + GAP;
    }
    for (Entry& e : keys) e.key->slim = slim;
    const dvec2 all{need.x + 2 * PAD, need.y - GAP + PAD};
    if (all == size()) place_keys();
    return all;
}

// Each row's keys share its width.
void SignalsPanel::place_keys()
{
    double y = PAD;
    for (Line line : {Line::calls, Line::signals, Line::weather}) {
        double w = 0;
        int n = 0;
        for (Entry& e : keys)
            if (e.key->visible && line_of(e) == line) w += e.key->wants(e.key->slim), ++n;
        if (!n) continue;
        const double k = (size().x - 2 * PAD - GAP * (n - 1)) / w;
        double x = PAD;
        for (Entry& e : keys) {
            if (!e.key->visible || line_of(e) != line) continue;
            const double kw = e.key->wants(e.key->slim) * k;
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
