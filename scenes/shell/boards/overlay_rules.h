#pragma once
#include "scenes/instruments/hud_plan.h"
#include "scenes/kit/desk.h"

// Which of the application's panels may stand beside the bridge's windows. Each asks here, and none looks at
// another.
struct OverlayShows {
    bool any = false;      // nothing at all lies on an enlarged gauge
    bool card = false;     // the manoeuvring data
    bool end = false;      // the way to the debrief
    bool mission = false;  // what it asks
    bool summary = false;  // and how it stands, while that is folded
    bool guide = false;
    bool boards = false;  // of tugs, lines and anchor
};

OverlayShows overlay_shows(const HudState&, const Desk&);
