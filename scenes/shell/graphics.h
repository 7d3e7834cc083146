#pragma once
#include "engine/frame/frame.h"
#include "scenes/kit/draw_plan.h"
#include "scenes/kit/frame_window.h"
#include "scenes/kit/mobile_session.h"
#include "scenes/kit/navigator.h"
#include "scenes/kit/pc_engine.h"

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

    const ShellSettings& in_force() const { return session.effective(settings); }  // what is drawn by
    Quality quality(bool menu) const;                                              // for World::set_quality
    int fps() const { return in_force().target_fps(); }                            // the cap on the bridge
    std::string summary(glm::ivec2 window) const;  // "HIGH · 100% · 60 FPS cap"

    std::string report(const Engine&, Screen, bool menu) const;  // for whoever helps with this device

    // Each frame of a world that is shown. `steady`: nothing is being built, paused or brought up. True: the
    // quality has changed.
    bool frame(const FrameTimes&, Screen, bool steady);

private:
    ShellSettings& settings;
    Screen last = Screen::boot;  // where the last frame was steady
    double settled = 0;          // s, for which they have been
};
