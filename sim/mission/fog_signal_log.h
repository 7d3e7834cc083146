#pragma once
#include "sim/mission/scene.h"

// Whether a ship in fog keeps up her signal: one prolonged blast at least every two minutes while she makes
// way. It counts however it was sounded.
struct FogSignalLog {
    FogCalls calls;
    std::optional<double> last;  // s, the end of the latest that was right
    double way_t = 0;            // s making way
    double late_t = 0;           // of these, more than two minutes after it

    double kept_up() const { return last && way_t > 0 ? 1 - late_t / way_t : 0; }  // 0..1 of the way

    void step(const MissionScene& scene, double dt);
    StatusLine line(const MissionScene& scene) const;
    CheckRow row(int max) const;

private:
    double next = 0;  // s, when he listens again: once a second
};
