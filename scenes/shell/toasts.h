#pragma once
#include "scenes/instruments/hud_plan.h"
#include "scenes/kit/shell_ui.h"

// One short message at a time: on the bridge a banner between the panels, elsewhere a note above the screen.
// It waits, with all its time, while there is no room for it; what is said on the bridge waits for the
// bridge.
class Toasts {
public:
    Toasts(Control& banners, Control& notes);

    void say(std::string_view text, double seconds, Color = ShellUI::GOLD_LIGHT);
    void leave_bridge();  // the run is over, and what was said there
    void frame(double dt, bool on_bridge, bool room);

    // The banner among the HUD's panels
    void tell(HudState&) const;
    void place(const HudPlan&, bool red);

private:
    struct Place {
        Panel* panel;
        Label* text;
    };
    static Place make(Control& sheet);

    Place banner, note;
    double left = 0;  // s
    bool bridge = false, of_bridge = false;
};
