#pragma once
#include "scenes/instruments/page.h"

// Which of the wheelhouse's displays are drawn anew in a frame: only those in view, the most overdue first,
// and at most two.
struct ScreenSchedule {
    static constexpr double BUDGET = 760000;  // pixels, of both together

    struct Turn {
        double due = 0;       // s; below 0: overdue
        bool fresh = true;    // has just come into view, or changed its colours
        bool active = false;  // in view
    };
    Table<Console, Turn> turns;
    double period = 0.066;  // s between two pictures of a display
    bool light = false;     // fewer pixels, as on phones

    void in_view(Console, bool);
    void repaint();  // all of them: night has fallen

    // A frame of so many seconds later. `conning_changed`: its figures are no longer true.
    const std::vector<Console>& next(double dt, bool conning_changed);

private:
    std::vector<Console> chosen;
    double period_of(Console) const;
    void drawn(Console);
};
