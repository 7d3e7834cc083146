#pragma once
#include "scenes/instruments/hud_plan.h"
#include "scenes/instruments/ui_helm.h"
#include "scenes/instruments/ui_telegraph.h"
#include "scenes/world/world.h"

// The controls over the bridge's windows: readings go down to them once a frame, and what the hand wants
// becomes an order to the simulation. Belongs to one World and dies before it.
class Hud {
public:
    Hud(Control& layer, World&);

    void update();  // after the world's

    HudState state;  // what others write: insets, the shell's columns
    HudPlan places;  // of the last frame

    Control& root;
    TelegraphDial& telegraph;
    HelmControl& helm;

private:
    void place(HudPanel, Control&);

    World& world;
    std::vector<Connection> connections;
};
