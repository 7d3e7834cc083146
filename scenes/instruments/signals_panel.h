#pragma once
#include "scenes/instruments/hud_key.h"
#include <deque>

// The panel at the bottom left: whistle, fog signal, and the keys that crew and weather add to it. Beside a
// wide helm its keys get slim, and calls to others go to a row of their own.
class SignalsPanel : public UIWidgets {
public:
    enum class Line { calls, signals, weather };  // from above

private:
    struct Entry {
        HudKey* key;
        Line line;
    };
    std::deque<Entry> keys;  // before those that it holds

public:
    SignalsPanel();

    HudKey& whistle;
    HudKey& more;  // opens the keys of all signals
    HudKey& fog;
    HudKey& vhf;  // hidden where nobody can be called
    HudKey& master;

    HudKey& add(std::string text, double width, Line);

    dvec2 fit(double room);  // its size when that many units are free
    void set_day_night(TimeOfDay) override;

protected:
    void paint(const Dial&) override;
    void resized() override { place_keys(); }

private:
    double row_width(Line, bool slim, bool calls_apart) const;
    Line line_of(const Entry&) const;
    void place_keys();

    bool apart = false;  // calls have a row of their own
};
