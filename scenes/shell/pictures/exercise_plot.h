#pragma once
#include "engine/ui/control.h"
#include "sim/scenarios.h"

// An exercise seen from above, north up: the ships where they start, and the way each of them goes.
struct ShellPlot : Control {
    struct Track {
        Color color;
        std::string label;
        std::vector<dvec2> pts;  // nm
        std::vector<double> hdg;
    };
    std::vector<Track> tracks;  // own ship first
    std::vector<double> times;  // s, of all tracks' points
    double cursor = 0;          // a point, and the fraction of the way to the next
    bool show_future = true, show_labels = true, frame = true;
    double pad = 14;  // design pixels

    ShellPlot() { hand = Hand::ignore, clips = true; }
    void set_scenario(const ScenarioRecord&, double own_kn = 14);
    void set_cursor(double);
    double time_at_cursor() const;
    void draw(Canvas&) override;

private:
    struct Here {
        dvec2 at;
        double hdg;
    };
    Here here(const Track&) const;
    void draw_scale(Canvas&, double k, int step) const;
};
