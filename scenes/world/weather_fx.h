#pragma once
#include "engine/scene/scene.h"
#include "scenes/kit/outlook.h"
#include "scenes/ships/funnel_haze.h"
#include "scenes/ships/ship_view.h"
#include "scenes/world/lightning.h"
#include "scenes/world/rainfall.h"
#include "scenes/world/target_view.h"
#include "scenes/world/weather_sounds.h"
#include "scenes/world/window_glass.h"
#include "sim/simulation.h"

// What the simulation's weather looks and sounds like. It changes the scene alone.
class WeatherFx {
public:
    WeatherFx(Scene&, Mixer&, ShipView* own, TexturePtr noise);  // own: null when she can't be shown

    void begin();  // another exercise: deck and windows are dry

    struct View {
        double span = 0;  // s that the exercise has gone on since the last frame
        Pose ship;        // her model's frame
        const Moment& now;
        Outlook::From from{};
        int detail = 2;     // 0 to 2
        bool bolts = true;  // off where memory is short
        bool heard = true;
    };
    void update(const Simulation&, const View&, const Camera&);

    // The lights of others in the drops on the windows: those that shine brightest.
    void catch_lights(std::span<const std::unique_ptr<TargetView>>, const Camera&);

    WindowGlass glass;
    Lightning lightning;

    double least_splash = 0;                 // for pictures
    std::optional<double> bolt_off_the_bow;  // likewise: degrees

private:
    void step(const Simulation&, const Moment&, double dt, bool seen, int detail);
    void spray(const Simulation&, double time, double span, double air_kn);
    void wet_deck(double span, double rain);

    Scene& scene;
    ShipView* own;
    Rainfall rainfall;
    std::optional<FunnelHaze> haze;
    WeatherSounds sounds;

    struct Hit {
        double due, strength;  // s
    };
    std::vector<Hit> hits;     // spray on its way to the windows
    int over = 0, greens = 0;  // of BowSea, seen so far
    double green = 0;          // 0 to 1, water on deck
    double wetness = 0, shown_wet = -1;
    double stepped_to = 0;  // s
};

// Their share of the sky; nothing: as wind and visibility have it.
std::optional<double> clouds_of(const Weather&, dvec2 own);

// As they stand round the own ship; who is within one sees no farther than it lets her. here: the air's
// density round her, per metre.
std::vector<FogBank> fog_banks(const Weather&, dvec2 own, double here);
