#pragma once
#include "engine/canvas/layer.h"
#include "scenes/world/hud.h"
#include "scenes/world/screen_schedule.h"
#include "scenes/world/world.h"

// The live displays of the own ship's wheelhouse, and the radar's alarm. Made beside a Hud, whose pictures
// they show; dies before it.
//
//     world.update(dt); ui.tick(dt); hud.update(dt); displays.update(dt);
class WheelhouseDisplays {
public:
    WheelhouseDisplays(World&, Hud&, Mixer&);

    void update(double dt) { update(dt, hud.picture()); }  // each frame of an exercise, after the Hud's
    void update(double dt, const Picture&);                // or of a film, which has its own

private:
    struct Screen {
        const InstrumentPage* page;
        Page picture;
        MaterialPtr material;
        std::vector<const Node*> faces;  // those of the wings hang on both

        Screen(const InstrumentPage&, bool light);
    };
    // What the conning display's figures come from, as it rounds them
    using Figures = std::array<int, 13>;

    bool seen(const Screen&) const;
    void tint();
    static Figures figures(const Readings&);

    World& world;
    Hud& hud;
    std::vector<std::unique_ptr<Screen>> screens;
    ScreenSchedule schedule;
    DisplayMode mode;
    Figures shown{};
    Voice beep;
    Connection beeps;
};
