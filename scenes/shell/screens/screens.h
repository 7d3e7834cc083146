#pragma once
#include "scenes/kit/desk.h"

// A screen is a function that builds it, in a file of its own, and a line in the table of screens.cpp. It is
// built anew whenever it is shown, and freed when it is left.
struct ScreenEntry {
    using Build = std::unique_ptr<Control> (*)(Desk&, const Where&);

    enum : unsigned {
        LIVE = 1,   // the world sails behind it; else it is held, and a blurred still stands there
        MUSIC = 2,  // the menu's
        PLAIN = 4,  // without that still
        READ = 8,   // for a while: what comes next is built meanwhile
    };

    Screen screen;
    Build build;  // none: the bridge
    unsigned flags = 0;
    double fade = 0.26;  // s

    bool live() const { return flags & LIVE; }
};

const ScreenEntry* entry_of(Screen);  // null: there is no such screen

std::unique_ptr<Control> notice(Desk&, const Where&);
std::unique_ptr<Control> menu(Desk&, const Where&);
std::unique_ptr<Control> scenarios(Desk&, const Where&);
std::unique_ptr<Control> briefing(Desk&, const Where&);
std::unique_ptr<Control> settings(Desk&, const Where&);
std::unique_ptr<Control> career(Desk&, const Where&);
std::unique_ptr<Control> about(Desk&, const Where&);
std::unique_ptr<Control> licenses(Desk&, const Where&);
std::unique_ptr<Control> pause(Desk&, const Where&);
std::unique_ptr<Control> photo(Desk&, const Where&);
std::unique_ptr<Control> debrief(Desk&, const Where&);
std::unique_ptr<Control> replay(Desk&, const Where&);
std::unique_ptr<Control> assess(Desk&, const Where&);
std::unique_ptr<Control> assess_result(Desk&, const Where&);
