#pragma once

// Keeps pictures at the rate that the trainee has chosen. It judges each second of frames by what one may
// take: while they run late it goes a level down, and each level draws less; after long enough without it
// comes back up. A machine that falls back soon after waits ever longer for its next try.
class ShellPerf {
public:
    static constexpr int MAX_LEVEL = 8;

    int level = 0;          // 0: everything is drawn
    int steps_down = 0;     // since somebody set it to 0
    double min_gap = 0;     // s between two steps down, at least
    double render_ms = -1;  // that drawing takes a frame, in the last second; -1: unknown

    void reset(double fps, double period = 0);
    void set_target(double fps, double period = 0);  // s between two pictures of the screen; 0: unknown
    void clear_window();                             // what follows has nothing to do with what was
    int feed(double dt);  // each frame, s. -1: a level down; 1: back up; 0: it stays

private:
    struct Second {
        double time = 0, late_time = 0;  // s
        int frames = 0, late = 0;
        bool stalled = false;
    };
    int judge(const Second&);
    int step_down();
    int step_up();

    double budget = 1 / 30.;                  // s that a frame may take
    double late = 0.05;                       // s from which on it has missed its picture
    double up_wait = 20;                      // s without late frames before a step up
    double since_down = 1e9, since_up = 1e9;  // s
    Second now;
    struct {
        int hot = 0, irregular = 0, severe = 0, cool = 0;  // seconds in a row
        int stalls = 0;                                    // frames in a row
    } run;
};
