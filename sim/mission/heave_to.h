#pragma once
#include "sim/mission/scene.h"

// Heavy weather: the sea fine on the bow, the speed low, and out of step with the waves.
struct HeaveTo {
    static constexpr double BEGINS = 180;  // s: she starts beam-on, and nobody could turn her sooner

    double want = 612;                      // s hove-to for full marks
    double in_band_t = 0, beam_fast_t = 0;  // s hove-to; beam-on at speed
    double sea_t = 0, speed_t = 0;          // s with the sea where it belongs; at the right speed
    double risk_t = 0;                      // s in which she may begin to roll by herself
    bool in_step = false;                   // she meets the waves at half her roll period
    bool slow_too = false;                  // at 8 kn into the sea she does: no speed helps who is hove-to
    bool risk = false;                      // and they come from ahead or astern
    double Te = 0;                          // s between the waves she meets
    double max_roll = 0;                    // degrees, once she could have been brought up to the sea
    int slams = 0, greens = 0;              // slams while the engine drove her ahead
    int felt = 0;                           // slams in all
    double slam_kn = 0;                     // at the first that counts

    void step(const MissionScene& scene, double t, double dt);
    void lines(const MissionScene& scene, std::vector<StatusLine>& out) const;
    std::vector<CheckRow> rows() const;
};
