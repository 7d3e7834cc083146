#pragma once
#include "base/words.h"
#include <array>
#include <cstdint>
#include <vector>

// How wet the wheelhouse windows are while rain falls and the wipers run.
struct Wipers {
    enum class Mode { off, intermittent, on };

    static constexpr int CELLS = 48;        // strips a pane
    static constexpr int TEX_W = 256;       // mask columns over the window's width
    static constexpr double STROKE = 1.25;  // s across, the same back
    static constexpr double INT_PAUSE = 6;  // s between intermittent strokes
    static constexpr double REFILL = 22;    // s until the heaviest rain has wetted a dry strip
    static constexpr double SPIN_UP = 1.5;  // s

    struct Pane {
        double x0, x1;  // m across the window, from its middle
    };
    struct Disc {        // a clear-view screen
        double x, y, r;  // m on the glass
    };

    Mode mode = Mode::off;
    std::vector<Pane> panes;  // left to right
    std::vector<Disc> discs;
    double v0 = 0.09, v1 = 0.91;  // the band of the window's height that the blades wipe
    double width = 23;            // m

    std::vector<double> wet;  // 0..1, pane by pane
    double phase = 0;         // 0..1 the blades go out, 1..2 they come back
    double rest = 0;          // s until the next intermittent stroke
    int strokes = 0;          // double strokes completed
    bool cv_on = false;       // the clear-view screens are switched on
    double spin = 0;          // 0..1, their speed

    void setup(std::vector<Pane> panes, std::vector<Disc> discs, double width);
    void set_mode(Mode);
    Mode cycle_mode();
    double blade() const { return phase <= 1 ? phase : 2 - phase; }  // how far across its pane
    void step(double dt, double rain);                               // rain: water on the glass, 0..1

    int cell_of(double x) const;  // index in `wet`; -1 beside the panes
    std::array<uint8_t, TEX_W> mask() const;

private:
    bool moves(double dt);
    void sweep(double from, double to);
};

inline constexpr Words<Wipers::Mode> WIPER_MODE{{"OFF", "INT", "ON"}};
