#pragma once
#include "base/sim_math.h"
#include "engine/scene/environment.h"
#include "sim/celestial.h"
#include <filesystem>

// What the sky is made from. The scene fills it in; the rig knows neither ship nor exercise.
struct SkyState {
    CelestialEpoch epoch;  // where and when the exercise's sky starts
    double time = 0;       // s since then
    dvec2 pos{0};          // nm east and north of the epoch's place
    double wind_kn = 0, wind_from = 0;
    double vis_nm = 0;            // 0: clear
    std::optional<double> cover;  // 0..1 of clouds; else it follows from wind and visibility
    int detail = 2;               // 0 to 2
};

// Sky, sun and moon, and all the light they shed on the scene, from one model of the air.
struct SkyRig {
    explicit SkyRig(const std::filesystem::path& data);

    // When the time of day, the visibility or the wind has changed, or the sun has moved; not each frame.
    void apply(const SkyState&, Environment&);
    void update(double dt, glm::dvec3 eye, Environment&);  // each frame: clouds drift

    dvec3 sky_color(dvec3 direction) const;  // clear sky, linear light, as last applied

    dvec3 sun_dir{0, 1, 0}, moon_dir{0, -1, 0};
    MaterialPtr material;

private:
    struct Air {
        dvec3 tau_m, sun_e, sun_tau, moon_e, moon_tau, fill, night;
    } air{};
};
