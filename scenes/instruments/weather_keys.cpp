#include "scenes/instruments/weather_keys.h"

constexpr double GAP = 4, PAD = 5;  // units
constexpr dvec2 KEY{74, 30};

WeatherKeys::WeatherKeys()
    : wipers(make<HudKey>("WIPER OFF", KEY, 10))
    , clear_view(make<HudKey>("CLEAR VIEW", KEY, 10))
    , kind(make<HudKey>("WX CLEAR", KEY, 10))
{
    wipers.tip = "Front windows: off, now and then, on";
    clear_view.tip = "Two screens that spin and stay dry";
}

dvec2 WeatherKeys::fit()
{
    double x = PAD;
    for (HudKey* key : {&wipers, &clear_view, &kind}) {
        if (!key->visible) continue;
        const double w = key->wants(false);
        key->place({x, PAD, w, KEY.y});
        x += w + GAP;
    }
    return x > PAD ? dvec2(x - GAP + PAD, KEY.y + 2 * PAD) : dvec2(0);
}

void WeatherKeys::set_day_night(TimeOfDay m)
{
    UIWidgets::set_day_night(m);
    for (HudKey* key : {&wipers, &clear_view, &kind}) key->set_day_night(m);
}

void WeatherKeys::paint(const Dial& d)
{
    d.rrect({0, 0, size().x, size().y}, 7, hex(0x09151F, 0.92), hex(0x73838E, 0.8), 1);
}
