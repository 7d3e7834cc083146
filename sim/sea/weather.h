#pragma once
#include "base/random.h"
#include "base/sim_math.h"
#include "sim/terms/terms.h"
#include <optional>
#include <vector>

// What the weather key shows
inline constexpr Words<WeatherKind> WEATHER_NAME{{"CLEAR", "RAIN", "SQUALL", "STORM", "FOG"}};

struct LightningStrike {
    double t;           // s
    dvec2 pos;          // nm
    double dist_nm;     // from the own ship
    double flash;       // 0.15..1, as bright as it is there
    double thunder_at;  // s, when she hears it
    double loud;        // 0.1..1
    int strokes;        // 1 to 3
};

// Rain as the radar's rain clutter needs it
struct RadarRain {
    double rate = 0;  // 0..1, in the cell's middle
    double bg = 0.2;  // share of it that falls everywhere
    std::optional<dvec2> cell;
    double cell_r = 0;  // nm
};

// Rain, thunder and fog of an exercise; wind and sea are the wave field's. Positions in nm, speeds in knots.
struct Weather {
    static constexpr double VIS_CLEAR = 10;  // nm, and more: unrestricted
    static constexpr double VIS_HEAVY_RAIN = 2.5;
    static constexpr double RESTRICTED = 2;
    static constexpr double BANK_TILE = 14;  // nm after which the fog banks repeat
    static constexpr double GONE = 15;       // nm: no longer on the radar, nor heard
    static constexpr int SPRAY = 8;          // force from which seas reach the bridge's windows

    struct Bank {
        dvec2 c;       // nm from the origin of the banks
        double r;      // nm
        double w, ph;  // it breathes: rad/s, rad
    };

    WeatherKind kind = WeatherKind::clear;
    double t = 0;  // s since set-up

    double rain_bg = 0;         // 0..1, falls everywhere
    std::optional<dvec2> cell;  // a shower that drifts over the area
    dvec2 cell_v{0};
    double cell_r = 1.6;
    double cell_rate = 0;  // 0..1, added in its middle

    double fog_between = 0, fog_in = 0;  // visibility between and inside the banks; 0: clear
    std::vector<Bank> banks;
    dvec2 bank_origin{0}, bank_v{0};

    bool storm = false;  // lightning
    double next_strike = 0;
    std::vector<LightningStrike> strikes;  // the last 40

    // Around the own ship. base_vis: the exercise's visibility in nm, 0 when it gives none.
    void setup(WeatherKind, dvec2 own, double wind_from, double wind_kn, uint64_t seed, double base_vis = 0);
    std::optional<LightningStrike> step(double dt, dvec2 own);

    bool active() const { return kind != WeatherKind::clear; }
    double rain_at(dvec2) const;                   // 0..1
    double bank_at(dvec2) const;                   // 0..1, how deep inside a fog bank
    Bank bank_now(const Bank&, dvec2 from) const;  // its place from there, nm, and its present radius
    double visibility_at(dvec2) const;             // nm; 0: unrestricted
    bool veils(dvec2, dvec2 from) const;           // whether a bank hides it, while it is clear all round
    RadarRain radar_rain() const;                  // none while it is clear

    static bool restricted(double vis) { return vis > 0 && vis < RESTRICTED; }
    static double thunder_delay(double nm) { return nm * SimMath::NM / 343; }  // s

    // Strength of the spray over the bow, 0..1. rel_sea: where the sea comes from, off the bow; rate: m/s at
    // which it rises against the stem.
    static double spray_over_bow(int bf, double rel_sea, double rate);
    // How drops drift on the front windows: across, and up the glass in a strong head wind
    static dvec2 glass_flow(double rel_wind, double app_kn);

private:
    Random random;

    void lay_banks(dvec2 first);
    LightningStrike strike(dvec2 own);
};
