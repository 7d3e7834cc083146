#pragma once
#include "scenes/shell/app.h"

// Held by whoever does something that takes longer than a frame.
class App::Busy {
public:
    Busy(App& a, Activity what)
        : app(a)
    {
        app.activity = what;
    }
    ~Busy() { app.activity = Activity::idle; }
    Busy(const Busy&) = delete;

private:
    App& app;
};

// The card that covers everything meanwhile.
struct App::Card {
    Card(App&, std::string title, std::string line);
    ~Card();
    Card(const Card&) = delete;

    Handle<Control> card;
};
