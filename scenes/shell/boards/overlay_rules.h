#pragma once
#include "scenes/instruments/hud_plan.h"
#include "scenes/kit/desk.h"

// What the exercise wants beside the bridge's windows. Who has room there is the plan's business.
struct OverlayShows {
    bool card = false;   // the manoeuvring data
    bool end = false;    // the way to the debrief; else it stands behind its tab
    bool guide = false;  // likewise
};

OverlayShows overlay_shows(const HudState&, const Desk&);
