#pragma once
#include "engine/frame/frame.h"
#include "scenes/kit/draw_plan.h"
#include "scenes/kit/frame_window.h"
#include "scenes/kit/heat_test.h"
#include "scenes/kit/mobile_session.h"
#include "scenes/kit/navigator.h"
#include "scenes/kit/pc_engine.h"
#include "scenes/kit/pc_tune.h"
#include "scenes/kit/shell_perf.h"

class Engine;

// How much is drawn, and how fast: what the trainee has set, and what the machine bears. The application
// asks, and tells world and window.
class Graphics {
public:
    Graphics(ShellSettings&, const RenderCaps&, MobileSession, PcEngine*);

    const RenderCaps caps;
    MobileSession session;     // on a phone
    PcEngine* const pc;        // where a PC may choose how it draws
    FrameWindow home, bridge;  // frames of the menu, and of the bridge
    ShellPerf perf;

    const ShellSettings& in_force() const { return session.effective(settings); }  // what is drawn by
    Quality quality(bool menu) const;                                              // for World::set_quality
    int fps() const { return in_force().target_fps(); }                            // the cap on the bridge
    std::string summary(glm::ivec2 window) const;  // "HIGH · 100% · 60 FPS cap"

    std::string report(const Engine&, Screen, bool menu) const;  // for whoever helps with this device

    // Each frame. `steady`: its world is shown as ever, and nothing is being built. True: the quality has
    // changed.
    bool frame(const FrameTimes&, Screen, bool steady);
    glm::ivec2 size{0};                       // pixels, of the window it is for
    void unsettle() { last = Screen::boot; }  // what comes now takes longer than usual
    void pace(
        glm::ivec2 window, double period);  // another cap, window or screen; s between two of its pictures
    std::string timing(Screen) const;       // what a frame there is made of; empty: not known yet

    std::string news;     // to be told once: a setting has changed by itself
    std::string pc_note;  // what was last done for a slow PC, until the trainee chooses for himself

    HeatTest heat;
    void start_heat_test(double minutes);
    void end_heat_test();
    std::string heat_text() const;
    std::string benchmark;  // what the last one said

private:
    struct Second {
        FrameTimes sum;
        int frames = 0;
    };
    void count(const FrameTimes&, Screen);
    bool tune(double ms);
    HeatTest::Picture picture() const;

    ShellSettings& settings;
    PcTune pc_tune;
    Second now, of_menu, of_bridge;  // the one that runs, and the last whole ones
    int changes = 0;                 // of the level
    Screen last = Screen::boot;      // where the last frame was steady
    double settled = 0;              // s, for which they have been
};
