#pragma once
#include "scenes/instruments/hud_key.h"
#include <array>

// Ten sound signals, each a key: they open above the panel with the whistle, and close when one is picked.
class WhistleKeys : public UIWidgets {
public:
    WhistleKeys();

    Signal<std::string_view> picked;  // what SoundSignals::sound() takes

    static const dvec2 SIZE;  // units
    void set_day_night(TimeOfDay) override;

protected:
    void paint(const Dial&) override;

private:
    std::array<HudKey*, 10> keys{};
    std::array<Connection, 10> taps;
};
