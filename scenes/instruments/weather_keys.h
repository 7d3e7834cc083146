#pragma once
#include "scenes/instruments/hud_key.h"

// A row of keys for the front windows, and in free sailing for the weather itself.
class WeatherKeys : public UIWidgets {
public:
    WeatherKeys();
    HudKey &wipers, &clear_view, &kind;

    dvec2 fit();  // its size; {0, 0}: none of them is of use
    void set_day_night(TimeOfDay) override;

protected:
    void paint(const Dial&) override;
};
