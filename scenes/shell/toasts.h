#pragma once
#include "scenes/instruments/hud_plan.h"
#include "scenes/kit/shell_ui.h"
#include <deque>

// One short message at a time: on the bridge a banner between the panels, elsewhere a note above the screen.
// It waits, with all its time, while there is no room for it; what is said on the bridge waits for the
// bridge. Reports wait for each other, too, until each could be read.
class Toasts {
public:
    Toasts(Control& banners, Control& notes);

    void say(
        std::string_view text, double seconds, Color = ShellUI::GOLD_LIGHT);  // at once: answers the hand
    void report(std::string_view text, bool alarm);  // an alarm comes before the others
    void withdraw(std::string_view report);
    void leave_bridge();  // the run is over, and what was said there
    void clear();
    bool unread() const { return now.left > 0 && now.unread > 0; }
    void frame(double dt, bool on_bridge, bool room);

    void stand(bool at_foot);  // of a screen that has keys above

    static double reading(std::string_view text);  // s that it takes

    // The banner among the HUD's panels
    void tell(HudState&);
    void place(const HudPlan&, bool red);

private:
    struct Place {
        Panel* panel;
        Label* text;
    };
    static Place make(Control& sheet);

    struct Message {
        std::string text;
        double left = 0;    // s it is shown
        double unread = 0;  // s until a report may take its place
        Color ink = ShellUI::GOLD_LIGHT;
        bool report = false, alarm = false;
    };
    void show(Message);
    void fit();  // to the window
    void put_back();

    Place banner, note;
    Message now;
    std::deque<Message> waiting;
    bool bridge = false, of_bridge = false, foot = false;
    bool asks = false, fits = true;  // for a place on the bridge, and has one
    HudState::Forms forms{};         // that the banner can take
    bool measured = false;
    double made_for = 0;  // the scale of letters and rims
};
