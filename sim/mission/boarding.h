#pragma once
#include "sim/mission/scene.h"

// A pilot comes on board from a launch: the ship holds 6 to 8 knots at the boarding ground with her port side
// in the lee, and the launch comes alongside.
struct PilotBoarding {
    static constexpr double NEAR_NM = 0.5;  // from the boarding ground

    struct Launch {
        dvec2 pos;       // m
        double hdg = 0;  // degrees true
        double kn = 0;
    };
    struct Passage {
        double nm = 0;  // off the ground
        double kn = 0;
        double wind = 0;  // degrees off the bow
    };

    double speed_ok_t = 0, lee_t = 0;  // s near the ground, for each condition
    double hold_t = 0;                 // s for both together, without a break
    double held = 0;                   // s, the longest of them
    bool turned = false;               // too fast for him to climb, while both were right
    std::optional<Passage> nearest;    // within reach of it
    std::optional<Launch> launch;

    // True once the pilot is on board. `leaving`: the launch has done its work.
    bool step(const MissionScene& scene, MissionLog& log, bool leaving, double dt);

    void lines(const MissionScene& scene, std::vector<StatusLine>& out) const;
    CheckRow speed_row(Check check, int max) const;
    CheckRow lee_row(Check check, int max) const;

private:
    std::optional<double> done_t;  // s, since when the launch may leave

    void move_launch(
        const MissionScene& scene, MissionLog& log, double off_nm, bool good, bool leaving, double dt);
};
