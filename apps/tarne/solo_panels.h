#pragma once
#include "engine/ui/containers.h"
#include "scenes/world/hud.h"
#include "scenes/world/world.h"

// What an exercise without menus needs of them: settings, a list of exercises, and a word after a collision
// or before the end. One is open at a time.
class SoloPanels {
public:
    using Load = std::function<std::string(int scenario, const Conditions&)>;  // empty, or why not

    SoloPanels(Control& layer, World&, Hud&, Load, std::function<void()> quit);

    void settings();
    void exercises(int loaded);
    void collided(std::string_view id);
    void ask_quit();
    bool close();  // false: nothing was open

private:
    Column& open(std::string_view title, double width);
    void pick(int scenario);
    void begin(int scenario, const Conditions&);

    Control& layer;
    World& world;
    Hud& hud;
    Load load;
    std::function<void()> quit;
    Handle<Control> shown;
    int scenario = 0, bf = 5;
    TimeOfDay tod = TimeOfDay::day;
};
